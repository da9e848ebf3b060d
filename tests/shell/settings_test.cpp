#include <doctest/doctest.h>

#include <csignal>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/script.h"
#include "reliefmachining/hole_patterns.h"
#include "screen/apply_settings.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/tool_record.h"
#include "services/whole_files.h"
#include "shell/parameter_defaults.h"
#include "store/export_settings.h"
#include "store/new_relief_settings.h"
#include "store/relief_path_settings.h"
#include "store/tool_table.h"
#include "store/view_marks.h"
#include "support/limits.h"
#include "ui/vector_painter.h"
#include "ui/work_area.h"

namespace {

using TToolTable = std::array<TToolRecord, 200>;

void SetConnectGap(float gap)
{
    auto settings = GetParam(GeneralBlock);
    settings.ConnectGap = gap;
    PutParam(GeneralBlock, settings);
}
float ConnectGap() { return GetParam(GeneralBlock).ConnectGap; }

float GapInFile(std::string_view file)
{
    const auto bytes = ReadWholeFile(file);
    TGeneralSettings settings;
    REQUIRE(bytes.size() == size_t(ParamOffset(ParamBlockCount)));
    std::memcpy(&settings, &bytes[size_t(ParamOffset(0))], sizeof settings);
    return settings.ConnectGap;
}

// Marks the first and the last block alike, over and over, and saves each time.
struct TSavingProgram {
    pid_t id = fork();
    TSavingProgram()
    {
        if (id == 0) prctl(PR_SET_PDEATHSIG, SIGKILL);
        for (int16_t mark = 1; id == 0; mark++) {
            SetConnectGap(mark);
            PutParamPart(83, float(mark));
            SaveParamFile();
        }
    }
    ~TSavingProgram()
    {
        kill(id, SIGKILL);
        waitpid(id, nullptr, 0);
    }
};

}  // namespace

TEST_CASE("the settings come back as they were saved, with the generation before beside them")
{
    OpenParameterStore();
    for (const float gap : {1.0f, 2.0f, 3.0f}) {
        SetConnectGap(gap);
        REQUIRE(SaveParamFile());
    }
    SetConnectGap(4);                                          // put, but never saved
    CHECK(GapInFile("VoxaAlt.PAR") == 2);
    OpenParameterStore();
    CHECK(ConnectGap() == 3);
}

TEST_CASE("whenever the program is killed, the settings on the disk are whole")
{
    OpenParameterStore();
    REQUIRE(SaveParamFile());
    float first = 0, last = 0;
    {
        const TSavingProgram program;
        for (int look = 0; look < 20'000 && first < 20; look++) {     // what lies there now is what a kill would leave
            const auto bytes = ReadWholeFile("Voxa.PAR");
            REQUIRE(bytes.size() == size_t(ParamOffset(ParamBlockCount)));
            std::memcpy(&first, &bytes[size_t(ParamOffset(0))], 4);
            std::memcpy(&last, &bytes[size_t(ParamOffset(83))], 4);
            if (first > 0) REQUIRE(first == last);
        }
    }
    CHECK(first >= 2);
    OpenParameterStore();
    CHECK(ConnectGap() >= first);
}

TEST_CASE("a full disk leaves the old settings, and the user is told")
{
    Script::Start();
    OpenParameterStore();
    REQUIRE(SaveParamFile());
    SetConnectGap(5);
    {
        const TFullDisk full(50'000);
        Script::PressButton("OK");
        CHECK_FALSE(SaveParamFile());
    }
    CHECK(Script::Done());
    CHECK(GapInFile("Voxa.PAR") == 0);
    CHECK(SaveParamFile());
    CHECK(GapInFile("Voxa.PAR") == 5);
}

TEST_CASE("a cut file is put aside, and the store begins with the factory values")
{
    OpenParameterStore();
    SetConnectGap(7);
    REQUIRE(SaveParamFile());
    REQUIRE(SaveParamFile());
    WriteWholeFile("Voxa.PAR", ReadWholeFile("Voxa.PAR").substr(0, 69765));
    OpenParameterStore();
    CHECK(ConnectGap() == 0);
    CHECK(FileByteSize("VoxaOld.PAR") == 69765);
    CHECK(GapInFile("VoxaAlt.PAR") == 7);                      // its successor isn't the cut one
    REQUIRE(SaveParamFile());
    CHECK(GapInFile("VoxaAlt.PAR") == 7);

    WriteWholeFile("Voxa.PAR", "");                            // emptied on purpose by the factory reset
    OpenParameterStore();
    CHECK_FALSE(FileThere("VoxaOld2.PAR"));
}

TEST_CASE("any bytes in the settings give a program that works")
{
    for (const char byte : {'\0', '\xFF', '\x7F'}) {
        WriteWholeFile("Voxa.PAR", std::string(size_t(ParamOffset(ParamBlockCount)), byte));
        ApplySettingsProc = ApplyParamSettings;
        OpenParameterStore();
        CAPTURE(int(byte));
        CHECK(HighestLayer >= 15);
        CHECK(HighestLayer < LayerCount);
        CHECK((MenuLayoutMode >= 1 && MenuLayoutMode <= 3));
        CHECK(+PlateExtents.max.x > +PlateExtents.min.x);
        CHECK(+PlateExtents.max.x <= 10000);
        CHECK(std::abs(PlateMargins.left) <= 10000);
        CHECK((ReliefObjectLayer >= 0 && ReliefObjectLayer <= HighestLayer));
        CHECK(MaxPolygonPoints >= 50);
        CHECK(GetParamPart<uint8_t>(83) == uint8_t(byte));         // the file's own bytes stay
    }
    ApplySettingsProc = nullptr;
    SetAllParamDefaults();
    ApplyParamSettings();
}

TEST_CASE("factory values")
{
    SetConnectGap(1);
    PutParam(CrossingMarksBlock, TCrossingMarks{.count = 3});
    SetAllParamDefaults();
    CHECK(ConnectGap() == 0);
    CHECK(GetParam(CrossingMarksBlock).count == 0);
    CHECK(GetParam(ViewBlock).NumberOfLayers == 32);
    CHECK(GetParam(GuideLinesBlock).y[54] == NoGuideLine);

    const auto tools = GetParam(ToolTableBlock);
    CHECK(+tools[199].SnR == 2);
    CHECK(+tools[2].ToolColor == 2);
    CHECK(tools[7].FrText.empty());

    const auto machine = GetParamPart<std::array<char, 4075>>(MachineBlock);
    CHECK(std::string(&machine[12], size_t(machine[11])) == "AUSGABE.TXT");
    const auto exports = GetParam(OutputLayersBlock);
    CHECK(std::ranges::count(exports, 1) == 51);
    CHECK(GetParam(DrawingFolderBlock) == DataFolder);
    CHECK(GetParam(LayoutFolderBlock) == DataFolder + "QSchild\\");
}

TEST_CASE("what follows an output shares its block with the news")
{
    PutParam(OutputBlock, TOutputSettings{1, 12});
    SetPathOutputMode(OutputAtOnce);
    CHECK(PathOutputMode() == OutputAtOnce);
    CHECK(+GetParam(OutputBlock).NewsPicture == 12);
}

TEST_CASE("what is kept after each command doesn't take the place of the generation before")
{
    OpenParameterStore();
    SetConnectGap(1);
    REQUIRE(SaveParamFile());
    for (const float gap : {2.0f, 3.0f}) {
        SetConnectGap(gap);
        KeepParams();
        CHECK(GapInFile("Voxa.PAR") == gap);
    }
    REQUIRE(SaveParamFile());
    CHECK(GapInFile("VoxaAlt.PAR") == 1);
}

// What a factory reset stores beside a record's own values may only lie where no member reads it.
TEST_CASE("factory values are those of the members")
{
    SetAllParamDefaults();
    const auto check = []<class T, int Number>(TParamBlock<T, Number> block, const T& values, std::initializer_list<std::pair<size_t, size_t>> reserved) {
        CAPTURE(Number);
        const auto stored = std::bit_cast<std::array<char, sizeof(T)>>(GetParam(block)), own = std::bit_cast<std::array<char, sizeof(T)>>(values);
        for (size_t i = 0; i < sizeof(T); i++) {
            const bool isReserved = std::ranges::any_of(reserved, [i](const auto& r) { return i >= r.first && i < r.first + r.second; });
            CAPTURE(i);
            if (!isReserved) CHECK(stored[i] == own[i]);
        }
    };
#define RESERVED(T, member) {offsetof(T, member), sizeof(T::member)}
    using TPaths = TReliefPathSettings;
    check(ReliefPathBlock, TPaths{}, {RESERVED(TPaths, reserved0), RESERVED(TPaths, reserved25), RESERVED(TPaths, reserved78), RESERVED(TPaths, reserved131)});
    check(ExportSettingsBlock, TExportSettings{}, {RESERVED(TExportSettings, reserved297), RESERVED(TExportSettings, reserved555)});
    using TNew = TNewReliefSettings;
    check(NewReliefBlock, TNew{}, {RESERVED(TNew, reserved20), RESERVED(TNew, reserved27)});
    using THoles = THolePatternParams;
    check(HolePatternBlock, THoles{}, {RESERVED(THoles, reserved2), RESERVED(THoles, reserved40)});
#undef RESERVED
}
