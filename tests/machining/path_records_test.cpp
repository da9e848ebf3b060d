#include "documents/drawing_export.h"
#include "machining/approach_moves.h"
#include "machining/holding_tabs.h"
#include "machining/machined_path.h"
#include "machining/radius_correction.h"
#include "machining/workshop.h"
#include "paths/hole_properties.h"
#include "services/general_settings.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/contour_reversal.h"
#include "store/drawing_texts.h"
#include "store/text_store.h"
#include "text/text_objects.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"
#include "tools/path_list.h"
#include "ui/widgets/choice_box.h"

TEST_CASE_FIXTURE(TMachinist, "every command that makes a path from drawn lines records them, with the row of the tool list")
{
    constexpr int row = 3, ofLayer = 0;
    const TToolRecord mill = EndMill, cone{.FEt = 5, .FWi = 30, .SnR = 5, .WSt = 7};
    const struct { int command; const char* steps; TToolRecord tool; } cases[] = {
        {700, "f1", mill}, {702, "f1", mill}, {710, "f1", mill}, {709, "#1 f1", mill}, {713, "f1", mill}, {714, "#1 f1", cone},
        {797, "f1", mill}, {798, "f1", mill}, {801, "#10 f1", mill}, {857, "#1 f1", mill}, {862, "#1 f1", mill},
    };
    const auto box = Rectangle(20, 20, 50, 40);
    milling.ToolNumber = milling.BevelTool = row;
    cutOut.Tool = row;
    auto table = GetParam(LayerCorrectionBlock);
    table[0].TargetLayer = Target;
    PutParam(LayerCorrectionBlock, table);
    for (const auto& c : cases) {
        CAPTURE(c.command);
        StoreToolRecord(row, c.tool);
        Draw(box);
        run(c.command, c.steps);
        const auto paths = Paths();
        REQUIRE(!CollectPathTools(paths).empty());
        for (const auto& path : CollectPathTools(paths)) {
            const auto operation = ReadCamOperation(FindPathOperation(paths, size_t(path.Record)));
            CHECK(Text(ReadVectorFile(operation.QueueFile)) == Text(box));
            CHECK(OriginOf(operation).toolRow == (c.command == 702 ? ofLayer : row));
            CHECK(float(OriginOf(operation).tool.FEt) == float(c.tool.FEt));
            CHECK(CanRunAgain(operation) == (c.command == 797));
        }
    }
}

namespace {

struct TLayerMiller : TMachinist {
    TLayerMiller() { millInto(Target); }
    void millInto(int16_t layer) const
    {
        auto table = GetParam(LayerCorrectionBlock);
        table[0].TargetLayer = layer, table[0].ClearingMethod = ClearingNone;
        PutParam(LayerCorrectionBlock, table);
    }
    static std::string Stations(int layer)
    {
        std::string stations;
        for (const auto& path : TPathList(Paths(layer)).paths) stations += std::to_string(path.tool.WSt);
        return stations;
    }
};

}  // namespace

TEST_CASE_FIXTURE(TLayerMiller, "a layer that is milled again has one path, in the turn of the earlier one, in whichever layer that lies")
{
    constexpr int other = 6;
    auto cutter = EndMill;
    cutter.WSt = 2;
    Draw(Rectangle(20, 20, 50, 40), false);
    run(MillLayer, "f1");
    AppendVectorFile(LayerFileName(Target), WithPathHeader(Rectangle(10, 10, 60, 50), {}, {cutter}));
    AppendVectorFile(LayerFileName(0), Rectangle(30, 25, 35, 30));
    run(MillLayer, "f1");
    CHECK(Stations(Target) == "12");
    CHECK(LayerRecordCounts[Target] == int(Paths().size()));
    millInto(other);
    run(MillLayer, "f1");
    CHECK(Stations(Target) == "2");
    CHECK(Stations(other) == "1");
    CHECK(LayerRecordCounts[Target] == int(Paths().size()));
    CHECK(RestoreUndoSnapshot(false));
    CHECK(Stations(Target) == "12");
}

TEST_CASE_FIXTURE(TLayerMiller, "a layer that is milled again replaces all its paths in the target layer, and others only where that has none")
{
    constexpr int other = 6;
    const struct { const char* what; int inTarget, inOther; const char* othersThen; } cases[] = {
        {"moved in its layer", 1, 0, ""}, {"copied there", 3, 0, ""}, {"copied to another layer", 1, 2, "11"}, {"moved to another layer", 0, 1, ""},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        Draw(Rectangle(5, 10, 45, 50) + Rectangle(10, 15, 20, 25), false);
        run(MillLayer, "f1");
        const auto made = Paths();
        for (const auto& [layer, copies] : {std::pair{Target, c.inTarget}, {other, c.inOther}}) {
            TVectorArray records;
            for (int i = 0; i < copies; i++) {
                auto copy = made;
                TransformRecords({MovePoints, 25.0f * float(i + 1), 0}, copy);
                records = records + copy;
            }
            WriteVectorFile(LayerFileName(layer), records);
        }
        run(MillLayer, "f1");
        CHECK(Text(PointsOf(Paths())) == Text(PointsOf(made)));
        CHECK(Stations(other) == c.othersThen);
    }
}

TEST_CASE_FIXTURE(TLayerMiller, "a hole that was deleted after its layer was milled is told, whatever the last contour milling did with its originals")
{
    milling.DeleteOriginals = 'J';
    const auto plate = Rectangle(5, 10, 45, 50);
    Draw(plate + Rectangle(10, 15, 20, 25), false);
    run(MillLayer, "f1");
    WriteVectorFile(LayerFileName(0), plate);
    Script::PressKeys("\r");
    CHECK(!WriteLayersForExport(SelectionFile, {Target}, true));
    const auto old = "Layer " + std::to_string(Target) + ": " + GetProgramText(6761) + ' ' + GetProgramText(7730) + ' ' + GetProgramText(7731);
    CHECK_MESSAGE(LastQuestion.find(old) != std::string::npos, LastQuestion);
}

TEST_CASE_FIXTURE(TLayerMiller, "a layer that is milled again asks before its path loses what it got since")
{
    const struct { const char* what; int command; const char* steps; } changes[] = {
        {"tabs", HoldingTabs, "f1"}, {"a lead-in", LeadIn, "#13 @35,21 esc"}, {"another start", StartElsewhere, "@35,21 @49,39"},
        {"passes", PathList, "#8 enter 1 f1 esc"},
    };
    auto settings = GetParam(GeneralBlock);
    settings.TabMode = TabsEverywhere, settings.ApproachSide = ApproachFromLeft;
    PutParam(GeneralBlock, settings);
    for (const auto& change : changes) {
        CAPTURE(change.what);
        Draw(Rectangle(20, 20, 50, 40), false);
        run(MillLayer, "f1");
        const auto made = Text(PointsOf(Paths()));
        CurrentLayer = Target;
        run(change.command, change.steps);
        CurrentLayer = 0;
        const auto changed = Text(PointsOf(Paths()));
        REQUIRE(changed != made);
        run(MillLayer, "f1 [Nein]");
        CHECK(Text(PointsOf(Paths())) == changed);
        run(MillLayer, "f1 [Ja]");
        CHECK(Text(PointsOf(Paths())) == made);
    }
}

TEST_CASE_FIXTURE(TMachinist, "what had no room for its tool stays out beside the path, and is counted")
{
    constexpr int row = 3, tooNarrow = 7750;
    const TToolRecord mill{.FEt = 1, .FrS = 1, .SnR = 1, .WSt = 1}, cone{.FEt = 5, .FWi = 30, .SnR = 5, .WSt = 7};
    const TToolRecord engraver{.FEt = 0.5f, .FrS = 0.3f, .SnR = 0.3f, .WSt = 2}, pointed{.FEt = 2, .FrS = 0.1f, .FWi = 45, .SnR = 5, .WSt = 2};
    const auto part = Rectangle(10, 10, 70, 50);
    const auto holes = [](float size) { return Rectangle(20, 20, 20 + size, 20 + size) + Rectangle(40, 30, 40 + size, 30 + size); };
    auto markedHole = Rectangle(20, 20, 21.6f, 21.6f);
    markedHole[0].z = MarkAsPath;
    const struct {
        const char* what;
        int command;
        const char* steps;
        TToolRecord tool;
        TVectorArray drawn, later;
        int told, cut = 0;                    // of the holes, on their lines
        TToolRecord ofLayer = tool;
    } cases[] = {
        {"two holes", 797, "f1", mill, part + holes(1.6f), part + holes(1.6f), 2},
        {"a thinner tool follows them", 797, "f1", mill, part + holes(1.6f), part + holes(1.6f), 0, 2, engraver},
        {"a pointed one", 797, "f1", mill, part + holes(1.6f), part + holes(1.6f), 0, 2, pointed},
        {"in an inlay", 709, "#1 f1", EndMill, part + holes(1.6f), part + holes(1.6f), 2},
        {"beside a bevel", 714, "#1 f1", cone, part + holes(0.2f), part + holes(0.2f), 2},
        {"deleted since", 797, "f1", mill, part + holes(1.6f), part, 0},
        {"cut by a property of its own", 797, "f1", mill, part + holes(1.6f), part + markedHole, 0, 1},
    };
    milling.ToolNumber = milling.BevelTool = row;
    milling.ClearingMethod = ClearingNone;
    for (const auto& c : cases) {
        CAPTURE(c.what);
        StoreToolRecord(row, c.tool);
        StoreToolRecord(0, c.ofLayer);
        Draw(c.drawn);
        run(c.command, c.steps);
        ReturnSelectionToLayer();
        WriteVectorFile(LayerFileName(0), c.later);
        CountAllLayers();
        LastQuestion.clear();
        if (c.told > 0) Script::PressKey(Key::F2);         // all the same
        REQUIRE(WriteLayersForExport(SelectionFile, {0, Target}, true));
        CHECK(Script::Done());
        CHECK((LastQuestion.find(GetProgramText(tooNarrow) + ' ' + std::to_string(c.told)) != std::string::npos) == (c.told > 0));
        const TBlock block(ReadVectorFile(SelectionFile));
        CHECK((block.at(20, 20.1) > 0) + (block.at(40, 30.1) > 0) == c.cut);
    }
}

TEST_CASE_FIXTURE(TLayerMiller, "a symmetric path belongs to its drawing when both were turned or mirrored, and when it begins elsewhere")
{
    const TPointTransform turned{TurnPoints, float(Pi), 0, 40, 30}, mirrored{MirrorPointsX, 80}, mirroredUp{MirrorPointsY, 0, 60};
    const auto plate = Rectangle(10, 10, 70, 50), disc = Moved(AroundCentre(72, [](double) { return 20.0; }), 0, 40, 30);
    const auto hole = Rectangle(30, 20, 31.6f, 21.6f);     // too narrow
    const struct { const char* what; TVectorArray outline; std::optional<TPointTransform> change = {}; char inPasses = 'N'; int movedTo = 0; } cases[] = {
        {"turned", plate, turned}, {"mirrored", plate, mirrored}, {"a mirrored disc", disc, mirrored}, {"mirrored through its start", disc, mirroredUp},
        {"mirrored passes, which keep their order", plate, mirrored, 'J'}, {"another start", plate}, {"in another layer", plate, turned, 'N', 6},
    };
    StoreToolRecord(6, EndMill);
    for (const auto& c : cases) {
        CAPTURE(c.what);
        auto table = GetParam(LayerCorrectionBlock);
        table[0].MachiningSide = SideRaised, table[0].DepthPasses = c.inPasses;
        PutParam(LayerCorrectionBlock, table);
        Draw(c.outline + hole, false);
        run(MillLayer, "f1");
        if (c.movedTo > 0) RenameFileLogged(LayerFileName(0), LayerFileName(c.movedTo)), CountAllLayers();
        auto there = RecordAt({30, 20.8});
        if (c.change) {
            MapOf(*c.change).apply(there);
            for (const int layer : {c.movedTo, Target}) {
                auto records = Paths(layer);
                TransformRecords(*c.change, records);
                if (Mirrors({&*c.change, 1})) ReverseMirroredContours(records);
                WriteVectorFile(LayerFileName(layer), records);
            }
        } else {
            CurrentLayer = Target;
            run(StartElsewhere, "@40,9 @70,51");
            CurrentLayer = 0;
        }
        Script::PressKey(Key::F2);
        REQUIRE(WriteLayersForExport(SelectionFile, {c.movedTo, Target}, true));
        CHECK(Script::Done());
        CHECK(TBlock(ReadVectorFile(SelectionFile)).at(there.x, there.y) == 0);
        if (c.movedTo == 0) run(MillLayer, c.change ? "f1" : "f1 [Ja]");
    }
}

TEST_CASE_FIXTURE(TMachinist, "small holes in raised letters stay closed, and engraved letters get their engraving, whether they are a text or contours")
{
    constexpr int row = 3, tooNarrow = 7750;
    ConnectDrawingTexts();
    CopyFileBytes(ProgramFolder + "LatoB.HZE", "LatoB.HZE");
    const TToolRecord mill{.FEt = 1, .FrS = 2, .SnR = 2, .WSt = 1}, engraver{.FEt = 0.5f, .FrS = 0.3f, .SnR = 0.3f, .WSt = 2};
    StoreToolRecord(row, mill);
    milling.ClearingMethod = ClearingNone;
    milling.ToolNumber = row;
    auto line = DefaultTextLine();
    line.font = "LatoB.HZE", line.text = "OB", line.x = 40, line.y = 20, line.height = 10;
    WriteTextLine(1, line);
    LoadTextStoreHeader();
    const auto letters = DrawingTexts.vectors(0);
    for (const bool asText : {true, false})
        for (const bool engraved : {false, true}) {
            CAPTURE(asText);
            CAPTURE(engraved);
            StoreToolRecord(0, engraved ? engraver : mill);
            Draw((engraved ? Rectangle(10, 10, 70, 50) : TVectorArray{}) + (asText ? TVectorArray{} : letters), false);
            if (!asText) DrawingTexts.remove(0);
            run(MillContour, "f1");
            LastQuestion.clear();
            if (!engraved) Script::PressKey(Key::F2);
            REQUIRE(WriteLayersForExport(SelectionFile, {0, Target}, true));
            CHECK(Script::Done());
            CHECK((LastQuestion.find(GetProgramText(tooNarrow) + " 2") != std::string::npos) == !engraved);
            const TBlock block(ReadVectorFile(SelectionFile));
            if (engraved) CHECK(block.between(letters, -0.05, 0.05).least == 0.5f);
            else CHECK(block.between(letters, 0.2, Far).most == 0);
        }
    DrawingTexts = {};
}

TEST_CASE_FIXTURE(TMachinist, "letters of single lines in a milled frame go out as drawn, all of them, and a thick cutter is asked about")
{
    constexpr int row = 3, openOnLine = 7751;
    ConnectDrawingTexts();
    CopyFileBytes(ProgramFolder + "G1500010.HZE", "G1500010.HZE");
    const TToolRecord mill{.FEt = 0.5f, .FrS = 1, .SnR = 1, .WSt = 1}, engraver{.FEt = 0.5f, .FrS = 0.3f, .SnR = 0.3f, .WSt = 2};
    StoreToolRecord(row, mill);
    milling.ClearingMethod = ClearingNone;
    milling.ToolNumber = row;
    auto line = DefaultTextLine();
    line.text = "Otto", line.x = 40, line.y = 15, line.height = 12;
    WriteTextLine(1, line);
    LoadTextStoreHeader();
    const auto letters = DrawingTexts.vectors(0);
    CopyFileBytes(ProgramFolder + "LatoB.HZE", "LatoB.HZE");
    line.text = "Ii", line.font = "LatoB.HZE", line.y = 33;
    WriteTextLine(2, line);
    for (const bool engraved : {true, false}) {
        CAPTURE(engraved);
        StoreToolRecord(0, engraved ? engraver : mill);
        Draw(Rectangle(10, 10, 70, 50), false);
        run(MillContour, "f1");
        CHECK(std::ranges::count(Paths(), uint8_t(KindContour), &TVectorRecord::kind) == 4);       // the frame, and the outlines of I and i
        LastQuestion.clear();
        if (!engraved) Script::PressKey(Key::F2);
        REQUIRE(WriteLayersForExport(SelectionFile, {0, Target}, true));
        CHECK(Script::Done());
        CHECK((LastQuestion.find(GetProgramText(openOnLine) + " 6") != std::string::npos) == !engraved);
        CHECK(TBlock(ReadVectorFile(SelectionFile)).between(letters, -0.05, 0.05).least == 0.5f);
    }
    DrawingTexts = {};
}

TEST_CASE_FIXTURE(TMachinist, "a thick cutter is asked about, too, before it cuts a part in two that its milling property cuts out")
{
    constexpr int openOnLine = 7751;
    auto tool = EndMill;
    tool.FEt = 0.5f;
    StoreToolRecord(0, tool);
    for (const auto& [mark, asks] : {std::pair{MarkInside, true}, {MarkOutside, true}, {MarkAsPath, false}}) {
        CAPTURE(mark);
        auto part = Rectangle(20, 20, 60, 50);
        part[0].z = float(mark);
        WriteVectorFile(LayerFileName(0), part + TVectorArray{Start(40, 15), P(40, 55)});
        CountAllLayers();
        LastQuestion.clear();
        if (asks) Script::PressKeys("\r");
        CHECK(WriteLayersForExport(SelectionFile, {0}, true) != asks);
        CHECK(Script::Done());
        CHECK((LastQuestion.find(GetProgramText(openOnLine) + " 1") != std::string::npos) == asks);
    }
}

TEST_CASE_FIXTURE(TMachinist, "open lines are asked about before a thick cutter makes slots of them beside contours with a path")
{
    constexpr int openOnLine = 7751;
    const auto part = Rectangle(10, 10, 70, 50), hole = Moved(AroundCentre(72, [](double) { return 1.0; }), 0, 20, 20);
    const TVectorArray centreLines{Start(40, 5), P(40, 55), Start(5, 30), P(75, 30)}, drillPoint{Start(15, 15), P(15, 15)};
    const struct { const char* what; TVectorArray drawn; int command; const char* steps; float radius; char deletesOriginals; bool asks; } cases[] = {
        {"beside a path", part, 797, "f1", 1, 'N', true}, {"whose contours are gone", part, 797, "f1", 1, 'J', true},
        {"an engraver", part, 797, "f1", 0.4f, 'N', false}, {"all as drawn", part, 798, "f1", 1, 'N', false},
        {"a drilled hole", hole, 857, "#5 f1", 1, 'N', false},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        auto tool = EndMill;
        tool.FrS = tool.SnR = c.radius;
        tool.FEt = 0.5f;
        StoreToolRecord(0, tool);
        milling.DeleteOriginals = c.deletesOriginals;
        Draw(c.drawn);
        run(c.command, c.steps);
        REQUIRE(!Paths().empty());
        ReturnSelectionToLayer();
        WriteVectorFile(LayerFileName(0), Paths(0) + centreLines + drillPoint);
        CountAllLayers();
        LastQuestion.clear();
        if (c.asks) Script::PressKeys("\r");
        CHECK(WriteLayersForExport(SelectionFile, {0, Target}, true) != c.asks);
        CHECK(Script::Done());
        CHECK((LastQuestion.find(GetProgramText(openOnLine) + " 2") != std::string::npos) == c.asks);
    }
}
