// The small job that every controller gets: a rounded rectangle and a pocket with one tool, three holes with another.
#pragma once
#include <doctest/doctest.h>

#include <algorithm>
#include <string>

#include "platform/clock.h"
#include "platform/script.h"
#include "post/tool_change/tool_change.h"
#include "post/writer.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "shell/parameter_defaults.h"
#include "store/path_header.h"
#include "store/vectors.h"
#include "tools/path_file_tools.h"

inline TVectorRecord Centre(float x, float y, bool clockwise) { return {KindArcCentre, x, y, clockwise ? 0.0f : 1.0f}; }

inline void AppendPath(TVectorArray& paths, int index, const TToolRecord& tool, const TVectorArray& moves)
{
    const auto start = StartPathHeader(paths, index, tool, 0);
    paths.insert(paths.end(), moves.begin(), moves.end());
    FinishPathHeader(paths, start);
}

inline TVectorArray SmallJob(float toolLife = 0)
{
    TToolRecord cutter{.FrText = "Fräser 2"_t, .FEt = 1.5f, .Off = 5, .FrS = 1, .SnR = 1, .VXY = 1.2f, .EVZ = 0.4f, .Spd = 18000, .StZ = toolLife, .WSt = 3};
    TToolRecord drill{.FrText = "Bohrer 3", .FEt = 4, .Off = 3, .FrS = 0, .FWi = 59, .SnR = 1.5f, .VXY = 0.8f, .EVZ = 0.25f, .Spd = 12000, .WSt = 5};
    TVectorArray paths;
    AppendPath(paths, 1, cutter,
               {Start(14, 10), P(50, 10), Centre(50, 14, false), P(54, 14), P(54, 34.25f), Centre(50, 34.25f, false), P(50, 38.25f),
                P(14, 38.25f), Centre(14, 34.25f, false), P(10, 34.25f), P(10, 14), Centre(14, 14, false), P(14, 10)});
    cutter.FEt = 0.8f;
    AppendPath(paths, 2, cutter, {Start(20, 20), P(40, 20), P(40, 21.5f), P(20, 21.5f), P(20, 23), P(40, 23)});
    AppendPath(paths, 3, drill, {Start(12, 12), P(12, 12), Start(52, 12), P(52, 12), Start(52, 36.125f), P(52, 36.125f)});
    return paths;
}

struct TNcTest {                               // factory settings, a window nobody sees, 
    TNcTest()
    {
        Script::Start();
        LoadProgramTexts(ProgramFolder + "Voxa.TX0");
        SetAllParamDefaults();
        ResetDinIsoSettings();
        auto general = GetParam(GeneralBlock);
        general.ArcTolerance = 0;              // the job has its arcs
        PutParam(GeneralBlock, general);
        ErrorCode = 0;
    }
};

template <class TChange>
void ChangeSettings(TChange change)
{
    auto settings = ReadDinIsoSettings();
    change(settings);
    StoreDinIsoSettings(settings);
}

inline void AnswerQuestions(int dialect, const TVectorArray& paths)
{
    const auto tools = CollectPathTools(paths);
    const bool several = std::ranges::any_of(tools, [&](const TPathTool& path) { return path.Tool.WSt != tools[0].Tool.WSt; });
    TNcBlockWriter nc;
    nc.Dialect = dialect;
    nc.Settings = ReadDinIsoSettings();
    if (several && !AsksForTools(nc)) Script::PressButton("Ja");
    if (dialect == 5) Script::PressButton("OK");         // the spindle is too fast
    if (dialect == 12 || dialect == 31) Script::PressButton("Ja");
    if (dialect == 35) Script::PressKeys("\x1B");        // no lines of the user's own
}

inline std::string WriteJob(int dialect, const TVectorArray& paths = SmallJob())
{
    StopClock(1710411725);                     // the programs carry the time
    AnswerQuestions(dialect, paths);
    WriteVectorFile("Job.TMP", paths);
    WriteDinIsoProgram("Job.TMP", "SCHILD.TXT", "SCHILD", NcStoredFile, dialect);
    return ReadWholeFile("SCHILD.TXT");
}
