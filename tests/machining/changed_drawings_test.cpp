// The drawing or the tool list changes after paths were made.
#include "documents/collected_job.h"
#include "documents/drawing_export.h"
#include "documents/job_order.h"
#include "documents/known_contours.h"
#include "documents/old_paths.h"
#include "documents/output_judge.h"
#include "documents/parts_around.h"
#include "documents/path_sources.h"
#include "documents/rest_of_layer.h"
#include "machining/holding_tabs.h"
#include "machining/radius_correction.h"
#include "machining/workshop.h"
#include "paths/contours.h"
#include "services/general_settings.h"
#include "services/program_texts.h"
#include "services/text_records.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/export_settings.h"
#include "store/extents.h"
#include "store/text_store.h"
#include "store/tool_changes.h"
#include "support/menus.h"
#include "text/text_options.h"
#include "tools/path_file_tools.h"

namespace {

struct TChangingUser : TMachinist {
    static constexpr int MillContour = 797, AsDrawn = 798;

    TChangingUser() { FeedsOfPathsProc = TakeFeedsOfToolList; }
    ~TChangingUser() { FeedsOfPathsProc = nullptr; }
    static TVectorArray Layer(int layer) { return ReadVectorFile(LayerFileName(layer)); }
    static void Store(int layer, const TVectorArray& records)
    {
        WriteVectorFile(LayerFileName(layer), records);
        CountAllLayers();
    }
    static void Transform(int layer, const TPointTransform& transform)
    {
        auto records = Layer(layer);
        TransformRecords(transform, records);
        Store(layer, records);
    }
    static bool PathsAreOld()
    {
        const auto old = FindOldPaths(std::vector{0, Target});
        return !old.changed.empty() || !old.deleted.empty();
    }
    static bool HasOtherTool()                // than the tool list by now
    {
        constexpr int makePathsAnew = 6701;
        return std::ranges::any_of(JudgeJob(Layer(Target)).ofCutter, [](const auto& line) { return line.ends_with(GetProgramText(makePathsAnew)); });
    }
    static const char* Accepted(int command) { return command == AsDrawn ? "f1 [Ja]" : "f1"; }            // along the outline of a part
    static size_t PathCount() { return CollectPathTools(Layer(Target)).size(); }
    void mill(const TVectorArray& drawing, int command = MillContour)
    {
        milling.ClearingMethod = ClearingNone;
        Draw(drawing, false);
        run(command, Accepted(command));
        REQUIRE(PathCount() == 1);
        REQUIRE(!PathsAreOld());
    }
};

const TVectorArray Hole = Rectangle(30, 25, 36, 31), Elsewhere = Rectangle(5, 50, 10, 58);
constexpr TPointTransform Moved{MovePoints, 7, 5}, Turned{TurnPoints, float(Pi / 3), 0, 30, 30}, Mirrored{MirrorPointsX, 75}, Smaller{ScalePoints, 0.8f, 0.8f};

}  // namespace

TEST_CASE_FIXTURE(TChangingUser, "a path is old when contours of it were moved, edited, drawn anew or deleted, and not when all are gone or went with it")
{
    using TChange = std::function<void()>;
    const auto draw = [](const TVectorArray& drawing) { return [=] { Store(0, drawing); }; };
    const auto transform = [](const TPointTransform& change, std::initializer_list<int> layers) {
        return [=, all = std::vector(layers)] { for (const int layer : all) Transform(layer, change); };
    };
    const auto copy = [](int layer) {
        const auto before = Layer(layer);
        Transform(layer, {MovePoints, 70, 0});             // beside it
        Store(layer, before + Layer(layer));
    };
    auto edited = LShape(), turnedRound = LShape();
    edited[2].x += 4;
    std::ranges::reverse(turnedRound);
    std::swap(turnedRound.front().kind, turnedRound.back().kind);
    TVectorArray inPieces;
    for (size_t i = 1; i < LShape().size(); i++) inPieces = inPieces + TVectorArray{Start(LShape()[i - 1].x, LShape()[i - 1].y), LShape()[i]};
    const struct { std::string what; TChange change; bool isOld; } cases[] = {
        {"moved", transform(Moved, {0}), true}, {"turned", transform(Turned, {0}), true},
        {"mirrored", transform(Mirrored, {0}), true}, {"smaller", transform(Smaller, {0}), true},
        {"moved far away", transform({MovePoints, 300, 0}, {0}), true}, {"a corner moved", draw(edited + Hole), true},
        {"the hole moved", draw(LShape() + Elsewhere + Rectangle(40, 20, 46, 26)), true},
        {"both moved", transform(Moved, {0, Target}), false}, {"both turned", transform(Turned, {0, Target}), false},
        {"both mirrored", transform(Mirrored, {0, Target}), false},
        {"the path moved", transform(Moved, {Target}), false},
        {"copied", [=] { copy(0), copy(Target); }, false}, {"the path copied", [=] { copy(Target); }, false},
        {"deleted", draw({}), false}, {"the hole deleted", draw(LShape()), true}, {"another one drawn", draw(LShape() + Hole + Elsewhere), false},
        {"another one in its place elsewhere", draw(Elsewhere), true}, {"turned round", draw(turnedRound + Hole), false},
        {"in pieces", draw(inPieces + Hole), false},
    };
    for (const int command : {+MillContour, +AsDrawn})
        for (const auto& c : cases) {
            INFO(c.what);
            mill(LShape() + Hole, command);
            c.change();
            CHECK(PathsAreOld() == c.isOld);
        }
    for (const int command : {+MillContour, +AsDrawn}) {   // the cutter's radius doesn't shrink with the path beside them
        mill(LShape() + Hole, command);
        transform(Smaller, {0, Target})();
        CHECK(PathsAreOld() == (command == MillContour));
    }
}

TEST_CASE_FIXTURE(TChangingUser, "a path whose part was deleted can be left out, and one that was copied alone goes out")
{
    const auto part = Rectangle(10, 10, 20, 20), copy = Rectangle(17, 15, 27, 25);
    mill(part);
    const auto path = Layer(Target);
    Transform(Target, Moved);
    Store(Target, path + Layer(Target));
    const struct { TVectorArray drawing; std::vector<int> left; } cases[] = {
        {part, {}}, {part + copy, {}}, {copy, {0}}, {copy + Elsewhere, {0}}, {Elsewhere, {0, 1}}, {{}, {}},
    };
    for (const auto& c : cases) {
        Store(0, c.drawing);
        std::vector<int> left;
        for (const auto& place : FindOldPaths(std::vector{0, Target}).superfluous) left.push_back(place.number);
        CHECK(left == c.left);
        if (left.size() == 2) continue;        // nothing would go out
        BeginOutput();
        if (!left.empty()) ChooseEntry(GetProgramText(7261));         // the unmarked ones
        CHECK(WriteLayersForExport(SelectionFile, {Target}, true));
        CHECK(Script::Done());
        CHECK(CollectPathTools(ReadVectorFile(SelectionFile)).size() == 2 - left.size());
    }
    Store(0, Rectangle(10, 10, 21, 21));
    CHECK(FindOldPaths(std::vector{0, Target}).superfluous.empty());       // one has to be made anew
}

TEST_CASE_FIXTURE(TChangingUser, "a path of changed contours goes for one of another cutter, and can be left out beside one without its allowance")
{
    milling.DialogForm = 2;
    for (const bool isOtherCutter : {true, false}) {
        StoreToolRecord(0, EndMill);
        milling.Allowance = isOtherCutter ? 0 : 0.2f;
        mill(LShape());
        Transform(0, Moved);
        CHECK(FindOldPaths(std::vector{0, Target}).superfluous.empty());
        auto thin = EndMill;
        thin.FrS = 0.5f, thin.WSt = 2;
        if (isOtherCutter) StoreToolRecord(0, thin);
        run(MillContour, "enter enter 0 f1");
        CHECK(PathCount() == (isOtherCutter ? 1 : 2));
        CHECK(FindOldPaths(std::vector{0, Target}).superfluous.size() == (isOtherCutter ? 0 : 1));
    }
    StoreToolRecord(0, EndMill);
}

TEST_CASE_FIXTURE(TChangingUser, "whoever lets a path go out without a contour that he has deleted is asked again when he deletes another")
{
    mill(LShape() + Hole + Elsewhere);
    Store(0, LShape() + Elsewhere);
    CHECK(PathsAreOld());
    LetOldPathsGoOut();
    CHECK(!PathsAreOld());
    Store(0, LShape());
    CHECK(PathsAreOld());
}

TEST_CASE_FIXTURE(TChangingUser, "paths of changed contours go when these are milled again, and those of other jobs stay")
{
    const struct { const char* what; TVectorArray drawing; float allowance, radius; int station; size_t paths; bool isOld = false; } cases[] = {
        {"the same", LShape(), 0, 1, 1, 1}, {"with an allowance", LShape(), 1, 1, 1, 1}, {"another tool", LShape(), 0, 0.5f, 2, 1},
        {"its tool corrected", LShape(), 0, 0.5f, 1, 1},
        {"larger", Rectangle(13, 13, 62, 50), 0, 1, 1, 1}, {"another drawing", Elsewhere, 0, 1, 1, 2, true}, {"with a hole", LShape() + Hole, 0, 1, 1, 2},
    };
    for (const auto& c : cases) {
        INFO(c.what);
        milling.Allowance = 0;
        StoreToolRecord(0, EndMill);
        mill(LShape());
        const auto before = Layer(Target);
        Store(0, c.drawing);
        auto tool = EndMill;
        tool.FrS = c.radius, tool.WSt = uint16_t(c.station);
        StoreToolRecord(0, tool);
        milling.Allowance = c.allowance;
        run(MillContour, "f1");
        CHECK(PathCount() == c.paths);
        CHECK(PathsAreOld() == c.isOld);
        CHECK(RestoreUndoSnapshot(false));
        CHECK(Text(Layer(Target)) == Text(before));
    }
    milling.Allowance = 0;
    StoreToolRecord(0, EndMill);
    for (const int16_t side : {SideRaised, SideRecessed}) {                // a round along the wall of a pocket leaves its floor cleared
        Draw(LShape(), false);
        milling.MachiningSide = side;
        milling.ClearingMethod = ClearingSortedLines;
        run(MillContour, accepted());
        Script::PressKeys("\r\r\r");             // to the clearing method, whose last answer is none
        for (int i = ClearingSortedLines; i < ClearingNone; i++) Script::PressKey(Key::Down);
        run(MillContour, "f1");
        CHECK(PathCount() == (side == SideRecessed ? 2 : 1));
    }
    milling.MachiningSide = SideRaised;
    mill(LShape() + Hole);
    Store(0, LShape());                       // fewer than before
    run(MillContour, "f1");
    CHECK(PathCount() == 1);
}

TEST_CASE_FIXTURE(TChangingUser, "of two jobs, each stays until it is made anew itself")
{
    struct TJob { TVectorArray contour; int16_t side; std::string allowance = "0"; };
    milling.ClearingMethod = ClearingNone, milling.DialogForm = 2;
    const auto part = Rectangle(5, 5, 60, 40), pocket = Rectangle(10, 10, 55, 35), first = Rectangle(5, 5, 15, 15), next = Rectangle(25, 5, 35, 15);
    const struct { const char* what; TJob jobs[2]; bool areOnePart = false; } cases[] = {
        {"a part and its pocket", {{part, SideRaised}, {pocket, SideRecessed}}, true}, {"two that are alike", {{first, SideRaised}, {next, SideRaised}}},
        {"roughing", {{part, SideRaised, "0.5"}, {part, SideRaised}}},
    };
    for (const auto& c : cases) {
        INFO(std::string(c.what));
        Draw({}, false);
        const auto make = [&](int job, const TPointTransform& where = {}) {
            const auto& [contour, side, allowance] = c.jobs[job];
            milling.MachiningSide = side;
            Store(0, contour), Store(1, c.jobs[1 - job].contour);
            Transform(0, where), Transform(1, where);
            const bool isAsked = job == 1 && c.areOnePart && PathCount() == 1;      // it may be a pocket
            run(MillContour, "enter enter " + allowance + (isAsked ? " f1 l" : " f1"));
            return PathCount();
        };
        CHECK(make(0) == 1);
        CHECK(make(1) == 2);
        CHECK(make(0, Moved) == 2);
        CHECK(PathsAreOld() != c.areOnePart);  // what is in it goes with it
        CHECK(make(1, Moved) == 2);
        CHECK_FALSE(PathsAreOld());
    }
}

TEST_CASE_FIXTURE(TChangingUser, "what lies around other shapes is proposed as a part, but not within a larger one")
{
    const struct { TVectorArray others; int side; const char* answers; } cases[] = {
        {Hole, SideRaised, "f1"}, {Hole + Rectangle(5, 5, 70, 55), SideRecessed, "f1 g f1"}, {Elsewhere, SideRecessed, "f1 g"},
    };
    for (const auto& c : cases) {
        Draw(LShape(), false);
        Store(1, c.others);
        milling.MachiningSide = SideRecessed, milling.ClearingMethod = ClearingNone;
        run(MillContour, c.answers);
        const auto paths = Layer(Target);
        REQUIRE(PathCount() == 1);
        CHECK(SourceOfPath(paths, size_t(CollectPathTools(paths)[0].Record))->settings().MachiningSide == c.side);
    }
}

TEST_CASE_FIXTURE(TChangingUser, "a pocket that is milled keeps its path when the part around it is cut out, and moved it is made anew as it was")
{
    milling.MachiningSide = SideRecessed;
    Draw(Hole, false);
    run(MillContour, accepted());
    auto deeper = EndMill;
    deeper.FEt *= 2;
    StoreToolRecord(0, deeper);                // for the part: the pocket keeps its floor
    Store(0, Hole + LShape());
    milling.ClearingMethod = ClearingNone;     // what goes round a pocket is no second one
    run(MillContour, "f1");
    const auto paths = Layer(Target);
    CHECK(SourceOfPath(paths, size_t(CollectPathTools(paths).back().Record))->settings().MachiningSide == SideRaised);
    for (int i = 0; i < 2; i++) {              // also when the part is milled once more
        CHECK(PathCount() == 2);
        run(MillContour, "f1");
    }
    StoreToolRecord(0, EndMill);

    milling.MachiningSide = SideRaised;
    mill(LShape());
    run(801, "#1 @25,40 f1");                  // a hole in it
    run(MillContour, "f1");
    CHECK(PathCount() == 2);

    Draw(Hole, false);
    milling.MachiningSide = SideRecessed, milling.ClearingMethod = ClearingSortedLines;
    run(MillContour, accepted());
    auto wanted = Layer(Target);
    Transform(0, Moved);
    milling.MachiningSide = SideRaised, milling.ClearingMethod = ClearingNone;
    run(MillContour, "f1");
    CHECK(PathCount() == 1);
    CHECK(PointsOf(Layer(Target)).size() == PointsOf(wanted).size());
}

TEST_CASE_FIXTURE(TChangingUser, "copies of a path stay when its contour is milled again")
{
    for (const int command : {+MillContour, +AsDrawn}) {
        mill(LShape(), command);
        const auto before = Layer(Target);
        Transform(Target, Moved);
        Store(Target, Layer(Target) + before);
        run(command, Accepted(command));
        CHECK(PathCount() == 2);
    }
}

TEST_CASE_FIXTURE(TChangingUser, "a copy that lies alone stays when its part gets a hole more, and is old then")
{
    const auto part = Rectangle(5, 5, 30, 25) + Rectangle(8, 8, 14, 14), more = part + Rectangle(18, 8, 24, 14);
    mill(part);
    auto copy = Layer(Target);
    TransformRecords({MovePoints, 40, 0}, copy);
    Store(Target, Layer(Target) + copy);
    Store(0, more);
    CHECK(!PathsAreOld());
    for (int time = 0; time < 2; time++) {
        run(MillContour, "f1");
        CHECK(PathCount() == 3);               // the hole has its own
        CHECK(PathsAreOld());
    }
}

TEST_CASE_FIXTURE(TChangingUser, "copies of paths follow their own contours")
{
    constexpr TPointTransform aside{MovePoints, 30, 0};
    const auto first = Rectangle(10, 10, 20, 20), changed = Rectangle(10, 10, 22, 18);
    const auto moved = [&](TVectorArray records) {
        TransformRecords(aside, records);
        return records;
    };
    for (const int command : {+MillContour, +AsDrawn})
        for (const auto& drawing : {changed + moved(first), first + moved(changed)}) {
            mill(first, command);
            Store(Target, Layer(Target) + moved(Layer(Target)));
            Store(0, first + moved(first));
            CHECK(!PathsAreOld());
            Store(0, drawing);
            CHECK(PathsAreOld());
            run(command, Accepted(command));
            CHECK(!PathsAreOld());
            CHECK(PathCount() == (command == MillContour ? 2 : 1));          // what is finished stays
        }
}

TEST_CASE_FIXTURE(TChangingUser, "a part is cut out last, whatever is made in it later")
{
    const auto part = Rectangle(10, 10, 50, 50), other = Rectangle(55, 10, 75, 50), within = Rectangle(25, 25, 31, 31);
    const auto makeIn = [&](const TVectorArray& drawing, int command, const char* steps) {
        Store(1, drawing);
        CurrentLayer = 1;
        SelectWholeCurrentLayer();
        run(command, steps);
        CurrentLayer = 0;
    };
    const auto lefts = [] {                    // of the paths
        std::vector<int> found;
        for (const auto& path : CollectPathTools(Layer(Target))) found.push_back(int(Layer(Target)[path.Record - RecordsBeforeTool].x));
        return found;
    };
    const struct { int command; const char* steps; } cases[] = {
        {AsDrawn, "f1 [Ja]"}, {MillContour, "f1 l"}, {857, "#2 f1"}, {857, "#5 f1 [Ja]"}, {801, "#10 f1"}, {710, "f1"},
    };
    for (const auto& c : cases) {
        INFO(c.command, ' ', std::string(c.steps));
        mill(part);
        makeIn(other, MillContour, "f1");
        makeIn(within, c.command, c.steps);
        CHECK(PathCount() == 3);
        CHECK(lefts().front() > 20);
        CHECK(lefts().back() == 54);
        CHECK(std::ranges::none_of(JudgeJob(Layer(Target)).ofCutter, [](const std::string& line) { return line.find(GetProgramText(7200)) != line.npos; }));
        makeIn(Rectangle(28, 25, 34, 31), c.command, c.command == MillContour ? "f1" : c.steps);         // in the place of the old one
        CHECK(PathCount() == 3);
        CHECK(lefts().front() > 20);
    }
}

TEST_CASE_FIXTURE(TChangingUser, "a layer that cuts parts out goes last, unless its user has typed the order")
{
    mill(Hole);
    const auto within = Layer(Target);
    Store(Target, {});
    mill(Rectangle(10, 10, 50, 50));
    for (const char* typed : {"", "5 6"}) {
        auto settings = GetParam(ExportSettingsBlock);
        settings.LayerOrder = typed;
        PutParam(ExportSettingsBlock, settings);
        TLayersToMill job{{Target, Layer(Target), {}}, {Target + 1, within, {}}};
        PutPartsLast(ReadTextStore(), job);
        CHECK(job.back().number == (*typed ? Target + 1 : Target));
    }
}

TEST_CASE_FIXTURE(TChangingUser, "holding tabs, lead-ins and depth passes stay when their path is made anew")
{
    constexpr int tabs = 854, leadIn = 853, depthPasses = 83, millLayer = 702;
    for (const auto& [command, inPasses] : {std::pair{MillContour, false}, {MillContour, true}, {millLayer, false}, {millLayer, true}}) {
        CAPTURE(command);
        TLayerCorrectionTable layers;
        layers[0] = {.TargetLayer = Target, .MachiningSide = SideRaised, .ClearingMethod = ClearingNone};
        PutParam(LayerCorrectionBlock, layers);
        auto tool = EndMill;
        StoreToolRecord(0, tool);
        mill(Rectangle(20, 20, 60, 40));
        CurrentLayer = Target;
        PutParam(GeneralBlock, TGeneralSettings{.TabWidth = 4, .TabHeight = 1, .TabMode = TabsEverywhere});
        run(tabs, "f1");
        run(leadIn, "#13 @40,41 esc");
        if (inPasses) run(depthPasses, "f1");
        CurrentLayer = 0;
        Transform(0, Moved);
        tool.FrS = tool.SnR = 1.5f, tool.FEt = 4;
        StoreToolRecord(0, tool);
        run(command, "f1");
        CHECK(PathCount() == 1);
        CHECK((CollectPathTools(Layer(Target)).at(0).Tool.DepthPassMark != 0) == inPasses);
        const auto path = Layer(Target);
        const auto first = ElementsOf(path).at(0);
        const auto round = RoundOf({path.begin() + first.first, path.begin() + first.last});
        REQUIRE(round);
        CHECK(round->first > 0);
        const auto around = [](double x, double y) {       // the middle of what the cutter takes away
            const double beside = std::max(std::abs(x - 47) - 20, std::abs(y - 35) - 10);
            return std::abs(beside - 1.5) < 0.3;
        };
        const TBlock block(Layer(Target));
        CHECK(block.where(around).least == 3);
        CHECK(block.where(around).most == 4);
    }
}

TEST_CASE_FIXTURE(TChangingUser, "a lead-in may leave the plate that is trimmed, a part may not")
{
    constexpr int leadIn = 853;
    mill(Rectangle(20, 20, 60, 40));
    CurrentLayer = Target;
    run(leadIn, "#13 @40,41 esc");
    PlateExtents = {{KindBoxMin, 20, 20}, {KindBoxMax, 60, 40}};
    CHECK(+VectorArrayExtents(Layer(Target)).max.y > 41 + ContourSlack);
    CHECK(JudgeJob(Layer(Target)).lines.empty());
    Transform(Target, Moved);
    CHECK(JudgeJob(Layer(Target)).lines.size() == 1);
}

TEST_CASE_FIXTURE(TChangingUser, "feeds, speed and station are those of the tool list, unless the path has its own")
{
    auto tool = EndMill;
    tool.VXY = 0.8f, tool.EVZ = 0.3f, tool.Spd = 20000;
    StoreToolRecord(0, tool);
    mill(LShape());
    auto now = tool, wider = tool;
    now.VXY = 0.4f, now.EVZ = 0.1f, now.Spd = 10000, now.WSt = 7;
    wider.FrS = 2, wider.VXY = 0.4f;
    const auto toolThere = [] { return CollectPathTools(Layer(Target)).at(0).Tool; };
    for (const auto& listed : {wider, now}) {
        const auto wanted = listed.FrS == tool.FrS ? listed : tool;
        StoreToolRecord(0, listed);
        CHECK(+toolThere().VXY == +wanted.VXY);
        CHECK(+toolThere().EVZ == +wanted.EVZ);
        CHECK(+toolThere().Spd == +wanted.Spd);
        CHECK(+toolThere().WSt == +wanted.WSt);
        CHECK(ToolRowOf(Layer(Target), RecordsBeforeTool) == 0);
    }
    CurrentLayer = Target;
    run(945, "enter enter enter enter enter enter enter 0.6 f1");
    CurrentLayer = 0;
    CHECK(+toolThere().VXY == 0.6f);
    StoreToolRecord(0, tool);
    CHECK(+toolThere().VXY == 0.6f);
    CHECK(!PathsAreOld());
    Transform(0, Moved);
    CHECK(PathsAreOld());
    run(MillContour, "f1");
    CHECK(PathCount() == 1);
    CHECK(!PathsAreOld());
}

TEST_CASE_FIXTURE(TChangingUser, "whoever corrects the depth and cuts some parts out anew is told of the others, but not of a flat pocket")
{
    const auto part = Rectangle(5, 5, 15, 15), next = Rectangle(25, 5, 35, 15);
    milling.ClearingMethod = ClearingNone;
    for (const auto side : {SideRaised, SideRecessed}) {
        auto tool = EndMill;
        StoreToolRecord(0, tool);
        milling.MachiningSide = int16_t(side);
        Draw(part, false);
        run(MillContour, accepted());
        tool.FEt += 1;
        StoreToolRecord(0, tool);
        milling.MachiningSide = SideRaised;
        Store(0, next), Store(1, part);
        run(MillContour, "f1");
        REQUIRE(PathCount() == 2);
        CHECK(HasOtherTool() == (side == SideRaised));
    }
}

TEST_CASE_FIXTURE(TChangingUser, "whatever made a path, a change of its tool or its contours is told, and made anew it takes the old one's place")
{
    constexpr TToolRecord cutter{.FEt = 1.3f, .FrS = 1, .SnR = 1, .WSt = 1, .STi = 1}, pointed{.FEt = 5, .FWi = 30, .SnR = 5, .WSt = 1};
    constexpr TToolRecord ball{.FEt = 5, .FrK = 1, .SnR = 1, .WSt = 1};
    const struct { int command; const char* steps; TToolRecord tool = cutter; bool hasOwnDepth = false; } cases[] = {
        {798, "f1 [Ja]"}, {50, "f1"}, {857, "#2 f1"}, {857, "#5 f1 [Ja]"}, {801, "#2 @40,30 f1"}, {801, "#10 f1"}, {862, "#3 f1"}, {709, "#2 f1"},
        {709, "#1 f1", cutter, true}, {714, "#1 f1", pointed, true}, {714, "#3 f1", ball, true},
    };
    milling.ClearingMethod = ClearingNone;
    cutOut.HoleDiameter = 5;
    for (const auto& c : cases) {
        INFO(c.command, ' ', std::string(c.steps));
        auto tool = c.tool;
        StoreToolRecord(0, tool);
        Draw(Rectangle(20, 20, 60, 40));
        run(c.command, c.steps);
        const auto paths = PathCount();
        CHECK(paths > 0);
        const auto makeAnew = [&] {
            SelectWholeCurrentLayer();
            run(c.command, c.steps);
            CHECK(PathCount() == paths);
            CHECK_FALSE(HasOtherTool());
            CHECK_FALSE(PathsAreOld());
        };
        tool.FEt += 0.1f;
        StoreToolRecord(0, tool);
        CHECK(HasOtherTool() != c.hasOwnDepth);
        makeAnew();
        tool.FrS += 0.2f;
        StoreToolRecord(0, tool);
        CHECK(HasOtherTool());
        makeAnew();
        Transform(0, Moved);
        CHECK(PathsAreOld());
        makeAnew();
    }
}

TEST_CASE_FIXTURE(TChangingUser, "other jobs at the same contour stay when one of them is made anew")
{
    constexpr int holes = 857, patterns = 801;
    const auto make = [&](int command, const char* steps, float diameter) {
        cutOut.HoleDiameter = diameter;
        SelectWholeCurrentLayer();
        run(command, steps);
        return PathCount();
    };
    Draw(Rectangle(20, 20, 60, 40));
    CHECK(make(holes, "#2 f1", 3) == 1);
    for (const float corrected : {5.0f, 3.0f, 4.0f}) CHECK(make(patterns, "#10 f1", corrected) == 2);
    CHECK(make(patterns, "#1 @30,30 f1", 4) == 3);
    CHECK(make(patterns, "#1 @50,30 f1", 4) == 4);
    auto flat = EndMill;
    flat.FEt = 1;
    StoreToolRecord(0, flat);
    CHECK(make(patterns, "#1 @30,30 f1", 8) == 5);         // for the head of the screw
    StoreToolRecord(0, EndMill);
    Transform(0, Moved);                       // by 7, 5 mm
    CHECK(make(holes, "#2 f1", 3) == 5);
    CHECK(make(patterns, "#10 f1", 4) == 5);
    CHECK_FALSE(PathsAreOld());                // the holes that were set in it went along
    CHECK(make(patterns, "#1 @37,35 f1", 4) == 5);
    CHECK(make(patterns, "#1 @57,35 f1", 4) == 5);
    StoreToolRecord(0, flat);
    CHECK(make(patterns, "#1 @37,35 f1", 8) == 5);
    CHECK_FALSE(PathsAreOld());
}

TEST_CASE_FIXTURE(TChangingUser, "a bevelled or rounded edge of another size or form takes the place of the one before")
{
    Draw(Rectangle(20, 20, 60, 40));
    milling.RoundingPasses = 3;
    for (const bool rounds : {false, true, false}) {
        StoreToolRecord(0, rounds ? TToolRecord{.FEt = 5, .FrK = 1, .SnR = 1, .WSt = 1} : TToolRecord{.FEt = 5, .FWi = 30, .SnR = 5, .WSt = 2});
        for (const float size : {1.0f, 2.0f, 0.5f}) {
            milling.BevelSize = milling.RoundingRadius = size;
            SelectWholeCurrentLayer();
            run(714, rounds ? "#3 f1" : "#1 f1");
            CHECK(PathCount() == (rounds ? 3 : 1));
        }
    }
}

TEST_CASE_FIXTURE(TChangingUser, "a part that is cut out by another command loses its old path, and the one on its lines, but is finished after loops")
{
    struct TJob { int command; const char* steps; };
    constexpr TJob contour{797, "f1"}, layer{702, "f1"}, outside{857, "#2 f1"}, drawn{798, "f1 [Ja]"}, loops{862, "#3 f1"};
    const struct { TJob first, second; size_t paths; } cases[] = {
        {contour, layer, 1}, {layer, contour, 1}, {contour, outside, 1}, {outside, contour, 1}, {drawn, contour, 1}, {drawn, outside, 1}, {loops, contour, 2},
    };
    milling.ClearingMethod = ClearingNone;
    TLayerCorrectionTable table;
    table[0] = {.TargetLayer = Target, .MachiningSide = SideRaised, .ClearingMethod = ClearingNone};
    for (const auto& c : cases) {
        INFO(c.first.command, ' ', c.second.command);
        PutParam(LayerCorrectionBlock, table);
        Draw(LShape());
        for (const auto& job : {c.first, c.second}) {
            SelectWholeCurrentLayer();
            run(job.command, job.steps);
        }
        CHECK(PathCount() == c.paths);
    }
}

TEST_CASE_FIXTURE(TChangingUser, "a hole stays when its contour is cut out, too")
{
    Draw({}, false);
    auto circle = AroundCentre(48, [](double) { return 10; });
    TransformRecords({MovePoints, 40, 30}, circle);
    Store(0, circle);
    cutOut.HoleDiameter = 5;
    for (const char* steps : {"#5 f1", "#2 f1"}) {
        SelectWholeCurrentLayer();
        run(857, steps);
    }
    CHECK(PathCount() == 2);
}

TEST_CASE_FIXTURE(TChangingUser, "holes that were set in a part stay when the cutter of now is too thick for them")
{
    milling.ClearingMethod = ClearingNone;
    cutOut.HoleDiameter = 2;
    Draw(LShape(), false);
    run(801, "#1 @25,40 f1");
    run(MillContour, "f1");
    auto thicker = EndMill;
    thicker.FrS = thicker.SnR = 1.5f;
    StoreToolRecord(0, thicker);
    run(MillContour, "f1 [Nein]");
    CHECK(TBlock(Layer(Target)).at(25, 40) == 3);
}

TEST_CASE_FIXTURE(TChangingUser, "a pocket that ends at the edge of its part still does when it is made anew with that")
{
    const auto leftOfPocket = [] {
        const auto paths = Layer(Target);
        const auto tools = CollectPathTools(paths);
        const auto pocket = std::ranges::find(tools, 1.0f, [](const auto& path) { return +path.Tool.FEt; });
        REQUIRE(pocket != tools.end());
        const auto first = paths.begin() + pocket->Record;
        return +VectorArrayExtents(PointsOf({first, std::ranges::find(first, paths.end(), KindPathEnd, &TVectorRecord::kind)})).min.x;
    };
    milling.ClearingMethod = ClearingNone;
    for (const bool isSelected : {false, true}) {
        CAPTURE(isSelected);
        Draw(Rectangle(20, 10, 60, 50), false);
        Store(1, Rectangle(20, 20, 30, 30));
        StoreToolRecord(0, EndMill);
        StoreToolRecord(1, {.FEt = 1, .FrS = 1, .SnR = 1, .WSt = 1, .STi = 1});
        CurrentLayer = 1;
        SelectWholeCurrentLayer();
        run(857, "#3 f1");
        ReturnSelectionToLayer();
        CurrentLayer = 0;
        CHECK(leftOfPocket() == doctest::Approx(19));
        run(MillContour, "f1");
        StoreToolRecord(1, {.FEt = 1, .FrS = 1.1f, .SnR = 1.1f, .WSt = 1, .STi = 1});
        StoreToolRecord(0, {.FEt = 3, .FrS = 1.1f, .SnR = 1.1f, .WSt = 1, .STi = 1});
        if (isSelected) SelectWholeCurrentLayer();
        run(MillContour, "f1");
        CHECK(leftOfPocket() == doctest::Approx(18.9));
    }
}
