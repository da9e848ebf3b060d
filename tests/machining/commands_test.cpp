// The commands as a user calls them, with their dialogs accepted as they come.
#include "machining/contour_milling.h"
#include "machining/hatch_clearing_command.h"
#include "machining/machined_path.h"
#include "machining/radius_correction.h"
#include "paths/shapes.h"
#include "services/parameter_store.h"
#include "shell/main_loop.h"
#include "store/file_contents.h"
#include "store/path_header.h"
#include "store/screen.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "store/view_marks.h"
#include "support/commands.h"
#include "support/limits.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"
#include "ui/widgets/status_message.h"

namespace {

constexpr int Target = 5;
const TVectorArray Drawing = Rectangle(20, 20, 60, 50) + Rectangle(30, 30, 40, 40);

struct TMiller : TEmptyDrawing {
    TContourMillingParams params;

    TMiller()
    {
        StoreToolRecord(0, {.FEt = 3, .FrS = 1, .SnR = 1, .WSt = 1});
        params.TargetLayer = Target;
        params.ClearingMethod = ClearingNone;
        restart(false);
    }

    static void restart(bool selected)
    {
        ClearSelection();
        for (int layer = 0; layer <= HighestLayer; layer++) WriteVectorFile(LayerFileName(layer), layer == 0 ? Drawing : TVectorArray{});
        CountAllLayers();
        if (selected) SelectWholeCurrentLayer();
    }
    void run(int command, int boxes = 0) const
    {
        PutParam(MillingBlock, params);
        Script::PressKey(Key::F1);
        while (boxes-- > 0) Script::PressButton("OK");
        RunCommand(command);
        CHECK(Script::Done());
    }
};

TVectorArray Layer(int layer) { return ReadVectorFile(LayerFileName(layer)); }
bool HasHeader(const TVectorArray& path) { return path.size() > 13 && path[0].kind == KindBoxMin && path.back().kind == KindPathEnd; }

}  // namespace

TEST_CASE_FIXTURE(TMiller, "each command leaves a path in its layer, and the drawing as it is asked to")
{
    for (const int command : {MillSelected, MillContour, AsDrawn, MillPath, Hatching})
        for (const bool selected : {true, false}) {
            if (!selected && (command == 701 || command == 700)) continue;       // these ask for a selection
            for (const char header : {'J', 'N'})
                for (const char deletes : {'J', 'N'}) {
                    CAPTURE(command);
                    CAPTURE(selected);
                    CAPTURE(header);
                    CAPTURE(deletes);
                    restart(selected);
                    params.StoreWithTool = header, params.DeleteOriginals = deletes;
                    run(command);
                    const auto path = Layer(Target);
                    CHECK(path.size() >= 10);
                    CHECK(HasHeader(path) == (header == 'J'));
                    CHECK(LayerRecordCounts[Target] == int(path.size()));
                    CHECK(Layer(0).size() == (deletes == 'J' && command != 50 ? 0 : Drawing.size()));
                    CHECK_FALSE(SelectionActive);
                    CHECK(RestoreUndoSnapshot(false));
                    CHECK(Layer(Target).empty());
                    CHECK(Layer(0).size() + (SelectionActive ? ReadVectorFile("VekAR1.TMP").size() : 0) == Drawing.size());
                }
        }
}

TEST_CASE_FIXTURE(TMiller, "a layer can take its own path, and loses only what stood there before")
{
    params.TargetLayer = 0, params.DeleteOriginals = 'J';
    run(MillContour);
    const auto path = Layer(0);
    CHECK(HasHeader(path));
    for (const auto& r : path)
        if (r.kind == KindPoint) CHECK(DistanceTo(Drawing, r.x, r.y) == doctest::Approx(1).epsilon(0.02));
}

TEST_CASE_FIXTURE(TMiller, "paths that come to former ones in their layer say so, as both would be cut")
{
    for (const int command : {MillContour, AsDrawn}) {
        restart(false);
        ShowLeftMessages();                   // of others
        run(command);
        CHECK(!ShowLeftMessages());
        run(command);
        CHECK(ShowLeftMessages());
    }
}

TEST_CASE_FIXTURE(TMiller, "what was too narrow for the tool is marked until a finer one has milled it")
{
    const auto marks = [] { return GetParam(CrossingMarksBlock); };
    params.MachiningSide = SideRecessed;
    WriteVectorFile(LayerFileName(0), Drawing + Rectangle(70, 20, 71.5, 50));
    run(MillContour);
    REQUIRE(marks().count == 1);
    CHECK(+marks().x[0] == doctest::Approx(70.75));
    CHECK(std::abs(+marks().y[0] - 35) < 15);
    StoreToolRecord(0, {.FEt = 3, .FrS = 0.5f, .SnR = 1, .WSt = 1});
    run(MillContour);
    CHECK(marks().count == 0);
}

TEST_CASE_FIXTURE(TMiller, "the title of a job says what will be milled")
{
    CHECK(JobTitle(1476).find(" - Layer 0: 2 Elemente") != std::string::npos);
    WriteVectorFile(LayerFileName(0), Rectangle(20, 20, 60, 50));
    SelectWholeCurrentLayer();
    CHECK(JobTitle(1476).find(" - Auswahl: 1 Element ") != std::string::npos);
}

TEST_CASE_FIXTURE(TMiller, "its dialog says what is made, and how deep")
{
    params.ToolNumber = 0;
    params.MachiningSide = SideRaised;
    params.ClearingMethod = ClearingNone;
    CHECK(WhatIsMilled(params) == "3 mm tief: schneidet das Teil aus");
    params.MachiningSide = SideRecessed;
    params.ClearingMethod = ClearingOffsets;
    CHECK(WhatIsMilled(params) == "3 mm tief: Tasche mit Inseln");
}

TEST_CASE_FIXTURE(TMiller, "contours that gave no path stay where they are")
{
    params.DeleteOriginals = 'J';
    const auto unchanged = [&] {
        CHECK(Layer(0).size() + (SelectionActive ? ReadVectorFile("VekAR1.TMP").size() : 0) == Drawing.size());
        CHECK(Layer(Target).empty());
    };
    for (const bool selected : {true, false}) {
        CAPTURE(selected);
        restart(selected);
        SUBCASE("the tool has no radius")
        {
            StoreToolRecord(0, {.FEt = 3, .WSt = 1});
            run(MillContour, 1);
            unchanged();
        }
        SUBCASE("nor a feed")
        {
            StoreToolRecord(0, {.FEt = 3, .FrS = 1, .VXY = 0, .WSt = 1});
            run(MillContour, 1);
            unchanged();
        }
        SUBCASE("it fits nowhere")
        {
            StoreToolRecord(0, {.FEt = 3, .FrS = 20, .SnR = 20, .WSt = 1});
            params.MachiningSide = SideRecessed;
            run(MillContour, 1);
            unchanged();
        }
        SUBCASE("the disk is full")
        {
            const TFullDisk full(600);
            run(MillContour, 1);
            unchanged();
        }
    }
}

TEST_CASE_FIXTURE(TMiller, "the shapes of a group are contours, and open ones are told")
{
    auto group = Drawing;
    group[5] = {KindPoint, group[5].x, group[5].y, PenUpDepth};
    WriteVectorFile(LayerFileName(0), group);
    SelectWholeCurrentLayer();
    run(MillSelected);
    const auto closed = Layer(Target);
    CHECK(std::ranges::count(closed, KindContour, &TVectorRecord::kind) == 2);
    std::vector<size_t> hatched;
    for (const auto& drawing : {group, Drawing}) {
        restart(false);
        WriteVectorFile(LayerFileName(0), drawing);
        run(Hatching);
        hatched.push_back(Layer(Target).size());
    }
    CHECK(hatched[0] > 50);
    CHECK(hatched[0] == hatched[1]);

    restart(false);
    auto open = Drawing;
    open.pop_back();
    WriteVectorFile(LayerFileName(0), open);
    ShowLeftMessages();                       // of others
    run(MillContour);
    CHECK(ShowLeftMessages());
    CHECK(std::ranges::count(Layer(Target), KindContour, &TVectorRecord::kind) == 1);      // no straight line closes the other

    restart(false);
    WriteVectorFile(LayerFileName(0), TVectorArray{Start(20, 20), P(60, 20), P(60, 50)});
    Script::PressButton("OK");
    RunCommand(MillContour);
    CHECK(Script::Done());
    CHECK(Layer(Target).empty());                          // nothing to mill beside
}

TEST_CASE_FIXTURE(TMiller, "hatch lines turned by a whole turn are as good as level ones")
{
    auto hatch = GetParam(HatchBlock);
    hatch.BoxFromContours = 0;
    std::vector<size_t> sizes;
    for (const float angle : {0.0f, 360.0f}) {
        hatch.Angle = angle;
        PutParam(HatchBlock, hatch);
        restart(false);
        WriteVectorFile(LayerFileName(0), Rectangle(PlateExtents.min.x, 20, 60, 50));
        run(Hatching);
        sizes.push_back(Layer(Target).size());
    }
    CHECK(sizes[0] > 100);
    CHECK(sizes[0] == sizes[1]);
}

TEST_CASE_FIXTURE(TMiller, "a hole is cut before its part comes loose")
{
    auto table = GetParam(LayerCorrectionBlock);
    table[0].TargetLayer = Target, table[0].ClearingMethod = ClearingNone;
    PutParam(LayerCorrectionBlock, table);
    for (const int command : {MillContour, MillLayer}) {
        CAPTURE(command);
        restart(false);
        run(command);
        std::vector<bool> atHole;
        for (const auto& r : Layer(Target))
            if (r.kind == KindContour) atHole.push_back(Winding(Rectangle(28, 28, 42, 42), r.x, r.y) != 0);
        CHECK(atHole == std::vector{true, false});
    }
}

TEST_CASE_FIXTURE(TMiller, "a milled path can be found again with its settings, and milled once more")
{
    run(MillContour);
    const auto operation = ReadCamOperation(FindPathOperation(Layer(Target), 0));
    CHECK(operation.Kind == OperationContourMilling);
    CHECK(operation.Data.size() == sizeof(TContourMillingParams));
    CHECK(ReadVectorFile(operation.QueueFile).size() == Drawing.size());

    const auto before = Layer(Target).size();
    WriteVectorFile("VekAR1.TMP", ReadVectorFile(operation.QueueFile));
    ShowLeftMessages();
    Script::PressKey(Key::F1);
    CHECK(RerunContourMilling());
    CHECK_FALSE(ShowLeftMessages());          // it takes the old one's place
    CHECK(Layer(Target).size() == 2 * before);
    CHECK(Layer(0).size() == Drawing.size());
}

TEST_CASE_FIXTURE(TMiller, "a layer is milled in depth passes, which only replace those that were made so before")
{
    auto table = GetParam(LayerCorrectionBlock);
    table[0].TargetLayer = Target, table[0].DepthPasses = 'J', table[0].ClearingMethod = ClearingNone;
    PutParam(LayerCorrectionBlock, table);
    const TVectorArray line{Start(70, 70), P(90, 70)};
    WriteVectorFile(LayerFileName(Target), line);
    run(MillContour);
    const auto others = Layer(Target);
    for (int round = 0; round < 2; round++) {
        ShowLeftMessages();
        run(MillLayer);
        CHECK(ShowLeftMessages());            // older ones are there, too
        if (round > 0) continue;
        auto records = Layer(Target);
        const auto [tool, record] = CollectPathTools(records).back();
        WriteToolToPathHeader(std::span(records).subspan(size_t(record)), tool);                        // as "Change tool" does
        WriteVectorFile(LayerFileName(Target), records);
    }
    auto path = Layer(Target);
    REQUIRE(path.size() > others.size());
    CHECK(Text({path.begin(), path.begin() + std::ssize(others)}) == Text(others));
    path.erase(path.begin(), path.begin() + std::ssize(others));
    CHECK(HasHeader(path));
    CHECK(CollectPathTools(path).size() == 1);
    int passes[4] = {};                                    // both contours at 1, 2 and 3 mm
    for (size_t i = 1; i < path.size(); i++)
        if (path[i].kind == KindLine && path[i].z == path[i - 1].z)
            passes[int(path[i].z)] |= path[i].x > 50 ? 1 : DistanceTo(Rectangle(30, 30, 40, 40), path[i].x, path[i].y) < 2 ? 2 : 0;
    CHECK(passes[1] + passes[2] + passes[3] == 9);
    CHECK(CountPathsAndMaxDepth(LayerFileName(Target)).maxDepth == 3);
    CHECK(Layer(0).size() == Drawing.size());
}
