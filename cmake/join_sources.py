"""join_sources.py FOLDER SOURCE...: writes joined sources into FOLDER, each of which includes up to eight of the given
ones, and prints their names. The compiler then reads headers once for each group, which halves the compile time. Two
sources aren't joined if a local name of one occurs in the other, or if their "using namespace" directives differ."""
import os
import re
import sys

WIDTH = 8
NO_CODE = re.compile(r'//[^\n]*|/\*.*?\*/|"(?:\\.|[^"\\\n])*"|\'(?:\\.|[^\'\\\n])+\'', re.DOTALL)
OWN = re.compile(r'^namespace \{\n(?:([^\n]*)\n\}$|(.*?)^\} // namespace$)|^((?:static|constexpr|using \w+ =) [^\n]*)',
                 re.DOTALL | re.MULTILINE)
OPENED = re.compile(r'^using namespace (.*);', re.MULTILINE)
# Declarations begin at the start of a line. Their name is followed by one of the characters at the end.
DECLARED = re.compile(r'^(?:(?:struct|class|enum class|enum|union) (\w+)|[A-Za-z}][^\n(={;]*?(\w+)(?:\[[^\n=]*)? ?[(={;])',
                      re.MULTILINE)
FURTHER = re.compile(r', (\w+) = ')
USED = re.compile(r'[A-Z]\w*|\w+(?=\()')  # only types and functions, because variables may hide other names


def without_texts(code):
    return NO_CODE.sub('""', code)


class Source:
    def __init__(self, path):
        with open(path, encoding='utf-8') as file:
            code = file.read()
        own = without_texts('\n'.join(map(''.join, OWN.findall(code))))
        self.path = path
        self.folder = os.path.dirname(path)
        self.own = {a or b for a, b in DECLARED.findall(own)}.union(FURTHER.findall(own))
        self.opens = set(OPENED.findall(code))
        self.used = self.own.union(USED.findall(without_texts(code)))

    def follows(self, other):
        return self.folder == other.folder and self.opens == other.opens and self.own.isdisjoint(other.used) \
            and other.own.isdisjoint(self.used)


def joined(sources):
    groups = []
    for source in sources:
        for group in groups:
            if len(group) < WIDTH and all(map(source.follows, group)):
                group.append(source)
                break
        else:
            groups.append([source])
    return groups


def write(name, text):
    if not os.path.exists(name) or open(name, encoding='utf-8').read() != text:  # unchanged files aren't compiled again
        with open(name, 'w', encoding='utf-8') as file:
            file.write(text)


folder, *paths = sys.argv[1:]
os.makedirs(folder, exist_ok=True)
for number, group in enumerate(joined(map(Source, sorted(paths)))):
    name = f'{folder}/{number}.cpp'
    write(name, ''.join(f'#include "{source.path}"\n' for source in group))
    print(name)
