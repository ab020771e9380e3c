// Tests for configuration files: plug-ins, menus and commands, and damaged files.
#include "common/drawing/library.h"
#include "drawing/plugins/plugin_files.h"

#include <gtest/gtest.h>

#include "drawing/plugins/command_texts.h"
#include "drawing/plugins/element_file.h"
#include "drawing/plugins/tool_providers.h"
#include "drawing/plugins/tools_menu.h"
#include "drawing/services/class_table.h"
#include "drawing/services/library.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/objects/classes.h"
#include "platform/objects/component.h"

namespace {
std::string notes;

template <uint32_t count>
class TestProvider final : public Component<IVnxToolProvider> {
public:
    HRESULT Init(IVnxLibraryServices* services, int32_t* refuses) override {
        notes += "init" + std::to_string(count) + " ";
        *refuses = !services || count == 0;
        return S_OK;
    }
    HRESULT Done(IVnxLibraryServices*) override {
        notes += "done" + std::to_string(count) + " ";
        return S_OK;
    }
    HRESULT LoadTools(IVnxToolHost*, ToolPosition*) override { return S_OK; }
    uint32_t GetCount() override { return count; }
    HRESULT GetInfo(uint32_t index, HBITMAP*, const char** text) override {
        *text = index == 2 ? "two" : "other";
        return S_OK;
    }
    HRESULT GetIndex(uint32_t* index, const CLSID& shape) override {
        if (shape.Data1 != count) return S_FALSE;
        *index = 1;
        return S_OK;
    }
    HRESULT Start(IVnxToolHost*, uint32_t index, ToolPosition, bool, ToolPosition*) override {
        notes += "start" + std::to_string(index) + " ";
        return S_OK;
    }
};

class TestCommands final : public Component<IVnxCommandProvider> {
public:
    HRESULT Invoke(const char* name, const char* const* arguments, uint32_t count, intptr_t, intptr_t) override {
        notes += name;
        for (uint32_t i = 0; i < count; ++i)
            notes += std::string(i ? "," : "(") + (arguments[i] ? arguments[i] : "null");
        notes += count ? ") " : " ";
        return std::string_view(name) == "Fail" ? E_FAIL : S_OK;
    }
};

constexpr CLSID id(uint32_t number) { return {number, 0x7E57, 0x7E57, {}}; }
std::string idText(uint32_t number) {
    char text[64];
    std::snprintf(text, sizeof text, "{%08X-7E57-7E57-0000-000000000000}", number);
    return text;
}
const LibraryClasses classes{{id(10), makeComponent<TestProvider<10>>},
                             {id(3), makeComponent<TestProvider<3>>},
                             {id(99), makeComponent<TestProvider<0>>},
                             {id(1), makeComponent<TestCommands>}};

class PluginFiles : public testing::Test {
protected:
    PluginFiles() {
        KmfInit(0, 0, nullptr);
        notes.clear();
    }
    ~PluginFiles() override { KmfDone(0); }
    void read(const std::vector<std::string>& files) {
        for (const std::string& text : files) {
            auto file = File::open(folder.path + "/" + std::to_string(++count) + ".idc", FileMode::create);
            ASSERT_TRUE(file && file->write("<ID>" + text + "</ID>"));
        }
        EXPECT_EQ(LoadConfiguration(folder.path), S_OK);
    }
    static std::string menu(int item = -1) {
        std::string names;
        for (int i = 0; i < KmfPIGetToolsMenuCount(item); ++i) {
            const char* name = nullptr;
            EXPECT_EQ(item < 0 ? KmfPIGetToolsMenuInfo(i, -1, &name, nullptr, nullptr)
                               : KmfPIGetToolsMenuInfo(item, i, &name, nullptr, nullptr),
                      S_OK);
            names += std::string(name) + " ";
        }
        return names;
    }
    TestFolder folder;
    int count = 0;
};

TEST_F(PluginFiles, LoadsEachPlugInOnceAndNumbersItsShapes) {
    read({"<CorePlugin><CLSID>" + idText(10) + "</CLSID><CLSID>" + idText(99) + "</CLSID></CorePlugin>",
          "<CorePlugin><CLSID>" + idText(10) + "</CLSID><Other><CLSID>" + idText(3) + "</CLSID></Other></CorePlugin>" +
              "<CorePlugin><CLSID>\n" + idText(1) + "</CLSID></CorePlugin><Mine><CLSID>" + idText(77) +
              "</CLSID></Mine>"});
    EXPECT_EQ(notes, "init10 init0 init3 ");
    EXPECT_EQ(KmfCAPGetStdShapeToolCount(), 13u);
    const char* text = nullptr;
    EXPECT_EQ(KmfCAPGetStdShapeToolInfo(12, nullptr, &text), S_OK);
    EXPECT_STREQ(text, "two");
    EXPECT_EQ(KmfCAPGetStdShapeToolInfo(13, nullptr, &text), E_INVALIDARG);
    uint32_t index = 0;
    EXPECT_EQ(KmfCAPGetStdShapeIndex(&index, {3}), S_OK);
    EXPECT_EQ(index, 11u);
    EXPECT_EQ(KmfCAPGetStdShapeIndex(&index, {4}), S_FALSE);
    notes.clear();
    EXPECT_EQ(KmfCAPStartStdShapeCreateTool(nullptr, 11, nullptr, 0, nullptr), S_OK);
    EXPECT_EQ(loadPluginCategory("Mine", folder.path), S_OK);
    UnloadConfiguration();
    EXPECT_EQ(notes, "start1 done10 done3 ");
    EXPECT_EQ(KmfCAPGetStdShapeToolCount(), 0u);
}

TEST_F(PluginFiles, BuildsTheMenuAndRunsItsCommands) {
    auto item = [](const std::string& content) { return "<MenuItem>" + content + "</MenuItem>"; };
    auto named = [&](const std::string& name, const std::string& more = "") {
        return item("<Name>" + name + "</Name>" + more);
    };
    read({"<CommandProviderList><CommandProvider><CLSID>" + idText(1) +
              "</CLSID><Name>Tests</Name></CommandProvider></CommandProviderList>",
          "<ToolMenu>" + named("Beta", "<Command>Test::Do(1, two ,);Test::Stop();Test::never</Command>") +
              named("Zulu", named("one") + item("<Hint>nameless</Hint>" + named("lost"))) + named("Alpha") +
              "</ToolMenu>"});
    EXPECT_EQ(menu(), "Zulu Alpha Beta ");
    EXPECT_EQ(menu(0), "one ");
    EXPECT_EQ(KmfPIStartToolsMenu(1, -1), E_FAIL);
    EXPECT_EQ(KmfPIStartToolsMenu(3, -1), E_INVALIDARG);
    EXPECT_EQ(KmfCAPStartToolsMenu(2), S_OK);
    EXPECT_EQ(std::exchange(notes, {}), "Do(1,two,null) Stop(null) ");
    const struct {
        const char* text;
        HRESULT result;
        const char* notes;
    } cases[] = {{"Nobody::Do(); Tests::Bare ;", S_OK, "Bare "},
                 {"Tests::Fail;Tests::After;", E_FAIL, "Fail "},
                 {"no command", S_FALSE, ""},
                 {"", S_FALSE, ""}};
    for (const auto& each : cases) {
        EXPECT_EQ(runCommands(each.text, 0, 0), each.result) << each.text;
        EXPECT_EQ(std::exchange(notes, {}), each.notes);
    }
    UnloadConfiguration();
    EXPECT_EQ(menu(), "");
}

TEST_F(PluginFiles, ChoosesTheLanguage) {
    auto textFor = [](const std::string& language, const std::string& standard) {
        const std::string list = standard.empty() ? "" : "<LanguageDefault>" + standard + "</LanguageDefault>";
        const auto tokens =
            readElements("<ID><LanguageList>" + list + "<Language>de</Language><Language>fr</Language></LanguageList>" +
                         "<de><Name>Hallo</Name></de><fr><Name>Salut</Name></fr></ID>");
        std::string names;
        OpenElements open;
        for (const ElementToken& token : chooseLanguage(tokens, language)) {
            open.take(token);
            if (token.kind == ElementToken::text && open.are({"ID", "Name"})) names += token.value;
        }
        return names;
    };
    EXPECT_EQ(textFor("FR", "de"), "Salut");
    EXPECT_EQ(textFor("es", "fr"), "Salut");
    EXPECT_EQ(textFor("es", ""), "Hallo");
    EXPECT_TRUE(readElements("<").empty());
    EXPECT_EQ(readElements("<a>b<" + std::string(600, 'x') + "><c>").size(), 1u) << "names have an end";
}

TEST_F(PluginFiles, CallsFunctionsOfTheSuiteOnly) {
    const auto command = createObject<IVnxCommandProvider>(CLSID_VnxProcedureCall);
    ASSERT_TRUE(command);
    auto call = [&](std::vector<const char*> texts, const char* name = "CallProc") {
        return command->Invoke(name, texts.data(), uint32_t(texts.size()), 5, 7);
    };
    const char *library = "KComEmu5", *wait = "KceWaitForHandle";
    EXPECT_EQ(call({}, "callproc"), S_OK);
    EXPECT_EQ(call({library, "winapi"}), E_INVALIDARG);
    EXPECT_EQ(call({library, "other", "KceHasPendingCalls"}), E_INVALIDARG);
    EXPECT_EQ(call({library, "winapi", "KceHasPendingCalls"}), 0);
    EXPECT_EQ(call({library, "KMFAPI", wait, "%i4%I5", "0", " 1 ms"}), 0);
    EXPECT_EQ(call({library, "KMFAPI", wait, "%i4%i5", "0"}), E_INVALIDARG) << "there is no text 5";
    EXPECT_EQ(call({library, "KMFAPI", wait, "%%%%%%"}), E_INVALIDARG);
    EXPECT_EQ(call({library, "KMFAPI", wait, "d%"}), E_INVALIDARG);
    EXPECT_EQ(call({library, "KMFAPI", "missing"}), E_FAIL);
    for (const char* outside : {"libc.so.6", "/lib/x86_64-linux-gnu/libc.so.6", "../lib/KComEmu5", "missing"})
        EXPECT_EQ(call({outside, "KMFAPI", "abs"}), E_FAIL) << outside;
}
} // namespace
