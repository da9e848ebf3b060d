#include "tools/tool_library.h"

#include <array>
#include <cmath>
#include <doctest/doctest.h>

#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/whole_files.h"
#include "shell/parameter_defaults.h"
#include "store/tool_table.h"
#include "support/limits.h"
#include "tools/tool_dialog.h"
#include "ui/forms/file_dialog.h"
#include "ui/screen.h"
#include "ui/vector_painter.h"

namespace {

std::array<TText<50>, 4> DrawingNote;

struct TLibrary {
    TLibrary()
    {
        StartScreen();
        SetAllParamDefaults();
        PutParam(ToolFolderBlock, TText<255>(DataFolder));
        DrawingNote = {TText<50>("Schild")};
        FileNoteProc = [] { return std::span<TText<50>>(DrawingNote); };
        for (int i = 0; i < ToolCount; i++) StoreToolRecord(i, ToolNumbered(i));
    }
    static TToolRecord ToolNumbered(int i) { return {.FrText = "T" + std::to_string(i), .FEt = float(i), .WSt = uint16_t(i + 1)}; }
    static void save(std::string_view name, void (*run)() = SaveToolLibrary)
    {
        Script::PressKeys(std::string(name) + '\r');
        run();
    }
    static void load(std::string_view name, void (*run)() = [] { LoadToolLibrary(); })
    {
        Script::PressKeys(std::string(name) + '\r');
        run();
    }
    static bool allThere()
    {
        for (int i = 0; i < ToolCount; i++)
            if (ReadToolRecord(i).FrText != std::string_view("T" + std::to_string(i))) return false;
        return true;
    }
};

}  // namespace

TEST_CASE_FIXTURE(TLibrary, "a library brings back the whole table, whatever the tools are meanwhile")
{
    save("alle");
    CHECK(FileByteSize("alle.WZB") == 204 + 200 * 140);
    CHECK(DrawingNote[0] == "Schild");
    DefaultToolTable();
    load("alle");
    CHECK(allThere());
    CHECK(float(ReadToolRecord(150).FEt) == 150);
}

TEST_CASE_FIXTURE(TLibrary, "a library of the drawing's tools alone leaves those behind them")
{
    for (int i = 9; i < ToolCount; i++) StoreToolRecord(i, InitToolRecord(0));
    save("neun");
    for (int i = 0; i < ToolCount; i++) StoreToolRecord(i, ToolNumbered(100 + i));
    load("neun");
    CHECK(ReadToolRecord(8).FrText == "T8");
    CHECK(IsEmptyTool(ReadToolRecord(9)));
    CHECK(ReadToolRecord(50).FrText == "T150");
}

TEST_CASE_FIXTURE(TLibrary, "a group of ten is loaded where it is wanted")
{
    save("gruppe", [] { SaveToolGroup(60); });
    CHECK(FileByteSize("gruppe.WZB") == 204 + 10 * 140);
    WriteWholeFile("vier.WZB", ReadWholeFile("gruppe.WZB").substr(0, 204 + 4 * 140));
    load("vier", [] { LoadToolGroup(100); });
    CHECK(ReadToolRecord(103).FrText == "T63");
    CHECK(int(ReadToolRecord(103).ToolColor) == LayerColor(103));
    CHECK(ReadToolRecord(104).FrText == "T104");
    SaveToolGroup(45);                         // no group: asks nothing
    LoadToolGroup(195);
}

TEST_CASE_FIXTURE(TLibrary, "a damaged library or a full disk costs no tool")
{
    save("alle");
    const auto whole = ReadWholeFile("alle.WZB");
    for (const size_t length : {size_t(0), size_t(204), size_t(1000), whole.size() - 1}) {
        CAPTURE(length);
        WriteWholeFile("kurz.WZB", whole.substr(0, length));
        Script::PressKeys("kurz\r");
        Script::PressButton("OK");
        LoadToolLibrary();
        CHECK(Script::Done());
        CHECK(allThere());
    }

    constexpr struct { size_t field; float value; } faults[] = {
        {offsetof(TToolRecord, FEt), NAN}, {offsetof(TToolRecord, BrZ), -50}, {offsetof(TToolRecord, Sof), -900}, {offsetof(TToolRecord, STi), 1e9f},
    };
    for (const auto& fault : faults) {
        CAPTURE(fault.field);
        auto spoilt = whole;
        spoilt.replace(204 + 140 * 7 + fault.field, 4, reinterpret_cast<const char*>(&fault.value), 4);
        WriteWholeFile("fehler.WZB", spoilt);
        Script::PressKeys("fehler\r");
        Script::PressButton("OK");
        LoadToolLibrary();
        CHECK(Script::Done());
        CHECK(allThere());
        CHECK_FALSE(IsImplausibleTool(ReadToolRecord(7)));
    }

    {
        const TFullDisk full(5000);
        Script::PressKeys("alle\r");
        Script::PressButton("Ja");             // the old one may be replaced
        SaveToolLibrary();
        CHECK(ErrorCode == ErrorBlockRead);
    }
    CHECK(ReadWholeFile("alle.WZB") == whole);
}

TEST_CASE_FIXTURE(TLibrary, "what was typed in the tool list outlives a library that can't be read")
{
    constexpr TPixel open{742, 191};
    WriteWholeFile("kurz.WZB", std::string(1000, ' '));
    Script::PressKeys(" mine\r");
    Script::Click(open.x, open.y);
    Script::PressKeys("kurz\r");
    Script::PressButton("OK");
    Script::PressKey(Key::F1);
    CHECK(OpenToolLibrary(3, ToolPagePlain));
    CHECK(Script::Done());
    CHECK(ReadToolRecord(3).FrText.str() == "T3 mine");
}

TEST_CASE_FIXTURE(TLibrary, "tools of older versions get what they lack")
{
    save("alt");
    auto bytes = ReadWholeFile("alt.WZB");
    bytes[204] = 52;
    bytes.replace(204 + 124, 8, 8, 'x');
    WriteWholeFile("alt.WZB", bytes);
    load("alt");
    const auto tool = ReadToolRecord(0);
    CHECK(int(tool.version) == 53);
    CHECK(float(tool.SpanEintWi) == 0);
}
