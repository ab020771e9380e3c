// For tests: a host with a small template, which records its questions.
#pragma once

#include <gtest/gtest.h>

#include "photo_browser/base/file_helpers.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/publishing/script/script_host.h"
#include "platform/base/test_folder.h"

struct ScriptTest : testing::Test {
    TestProgram program;
    TestFolder folder;
    const std::string home = folder.path + "/template/", output = folder.path + "/output/";
    std::vector<std::string> questions;
    int answer = 1;
    std::string choice; // the answer to file dialogs
    const ScriptDialogs dialogs{[this](const std::string& text, const std::string&, UINT type) {
                                    questions.push_back(text);
                                    return answer == endScript && !(type & offersEnd) ? 1 : answer;
                                },
                                [this](const ScriptFileQuestion&) { return choice; }};
    CScriptHost host{dialogs, {.scriptSeconds = 0.4}};

    void SetUp() override {
        ASSERT_TRUE(CreatePath(home));
        ASSERT_TRUE(CreatePath(output));
    }
    bool setUp(const std::string& script) {
        EXPECT_TRUE(SaveTextFile(home + "main.js", script));
        return host.Setup(home);
    }
    // Evaluates an expression in a script that makes a gallery of these files. Returns the value as a text.
    std::string value(const std::string& expression, const std::vector<std::string>& files = {}) {
        if (!isReady)
            isReady = setUp("function GenerateAlbum(home, output) {\n"
                            "  SaveString(output + 'value.htm', String(value(output)), 0);\n"
                            "  return 'value.htm';\n"
                            "}\n"
                            "true;");
        const std::string file =
            host.CallGenerateAlbum(files, "function value(output) { return " + expression + "; }", output);
        return file.empty() ? "stopped: " + host.GetError().text : LoadTextFile(file);
    }
    bool isReady = false; // whether the template for value() is loaded
};
