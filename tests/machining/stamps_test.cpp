// Stamps, by what is left of the block.
#include <utility>

#include "documents/path_records.h"
#include "edit/path_collection.h"
#include "machining/radius_correction.h"
#include "machining/stamps/profile_stamp.h"
#include "machining/stamps/special_tool.h"
#include "machining/stamps/stamp_contours.h"
#include "machining/stamps/stamp_layer_choice.h"
#include "machining/stamps/stamp_passes.h"
#include "machining/workshop.h"
#include "paths/contours.h"
#include "paths/stamp_layers.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/whole_files.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/layer_choice.h"
#include "store/text_store.h"
#include "store/view_marks.h"
#include "tools/path_file_tools.h"
#include "ui/widgets/popup_window.h"
#include "vectorops/copies.h"

namespace {

// A frame with a dot in its counter, and a bar beside it.
const TVectorArray Letters = Rectangle(8, 8, 30, 30) + Turned(Rectangle(12, 12, 26, 26)) + Rectangle(17, 17, 21, 21) + Rectangle(35, 8, 42, 30);
constexpr TToolRecord Graver{.FEt = 1, .FrS = 0.2f, .FWi = 45, .SnR = 3, .WSt = 1}, Cutter{.FEt = 1, .FrS = 1.5f, .SnR = 1.5f, .WSt = 2};

struct TStampMaker : TMachinist {
    TStampParams stamp;
    TCorrectionParams correction;

    TStampMaker()
    {
        PlateExtents.max = {KindBoxMax, 50, 40};
        StoreToolRecord(0, Graver);
        StoreToolRecord(1, Cutter);
        WriteVectorFile(StampSourceFile, Letters);
        ClearWLayerFiles();
    }
    void make(void (*command)(), const std::string& steps) const
    {
        PutParam(StampBlock, stamp);
        PutParam(CorrectionBlock, correction);
        MouseButtons = MouseNone;
        CursorX = CursorY = 100;
        Plan(steps);
        command();
        CHECK(Script::Done());
    }
    static TVectorArray Collected()
    {
        WriteLayersToVectorFile("VekAR1.TMP", CollectPathLayers);
        return ReadVectorFile("VekAR1.TMP");
    }
    // On the plate, so far from the contours on the side that is milled.
    TBlock::TDepths milledSide(const TBlock& block, double from, double to) const
    {
        return block.where([&](double x, double y) {
            const bool milled = (Winding(Letters, x, y) != 0) == (stamp.Form == StampRecessed);
            const double distance = DistanceTo(Letters, x, y) * (milled ? 1 : -1);
            return x > 1 && x < 49 && y > 1 && y < 39 && distance >= from && distance <= to;
        });
    }
};

}  // namespace

TEST_CASE_FIXTURE(TStampMaker, "a stamp keeps its face, has sloping sides and a level ground, whatever clears it")
{
    for (const char form : {StampRaised, StampRecessed})
        for (const char clearing : {ClearZigzag, ClearLines, ClearRings, ClearRingsAndRest, ClearSpiral}) {
            CAPTURE(form);
            CAPTURE(clearing);
            StoreToolRecord(0, {.FEt = 1, .FrS = 0.5f, .FWi = 45, .SnR = 3, .WSt = 1});
            stamp.Form = form, stamp.Clearing = clearing;
            correction.Tiling = clearing == ClearLines ? 1 : 2;
            correction.Side = clearing == ClearRings;
            make(RunStampPasses, "f1");
            const TBlock block(Collected());
            CHECK(milledSide(block, -Far, -Hair).most == 0);
            CHECK(milledSide(block, 0.39, 0.41).most < 0.41 + Hair);
            CHECK(block.at(form == StampRaised ? 7.6 : 8.4, 20) == doctest::Approx(0.4).epsilon(0.005));
            CHECK(milledSide(block, 1.25, Far).least > 0.85);
            CHECK(block.deepest() == doctest::Approx(1));
        }
}

TEST_CASE_FIXTURE(TStampMaker, "a second tool that clears the ground leaves the flanks of the first one standing")
{
    StoreToolRecord(0, {.FEt = 1, .FrS = 0.1f, .FWi = 40, .SnR = 3, .WSt = 1});
    StoreToolRecord(1, {.FEt = 1, .FrS = 1, .SnR = 1, .WSt = 2});
    stamp.Passes[1] = {1, PassFlat};
    for (const char clearing : {ClearZigzag, ClearRings, ClearNothing}) {
        CAPTURE(clearing);
        stamp.Clearing = clearing;
        make(RunStampPasses, "f1");
        const TBlock block(Collected());
        for (const double distance : {0.2, 0.4, 0.8}) CHECK(block.at(8 - distance, 20) == doctest::Approx(distance / std::tan(40 * Pi / 180)).epsilon(0.01));
        CHECK(block.at(8 - 0.9, 20) == doctest::Approx(1));
        CHECK(milledSide(block, 0.9, clearing == ClearNothing ? 2.5 : Far).least > 0.95);
    }
}

TEST_CASE_FIXTURE(TStampMaker, "contours that have no room for any tool are marked and counted over all parts")
{
    const auto frame = Rectangle(5, 5, 20, 30) + Turned(Rectangle(11, 10, 13, 25));
    WriteVectorFile(StampSourceFile, frame + Moved(frame, 0, 25, 0));
    correction.Tiling = 2;
    stamp.Passes[0] = {1, PassFlat};
    for (const bool withGraver : {false, true}) {
        stamp.Passes[withGraver] = {1, PassFlat};
        if (withGraver) stamp.Passes[0] = {0, PassWithFlank};
        make(RunStampPasses, "f1");
        CHECK(GetParam(CrossingMarksBlock).count == (withGraver ? 0 : 2));
    }
}

TEST_CASE_FIXTURE(TStampMaker, "true to size at the bottom, the sides slope into the contours")
{
    stamp.VCutMode = SizeAtBottom, stamp.Form = StampRecessed, stamp.Clearing = ClearNothing;
    make(RunStampPasses, "f1");
    const TBlock block(Collected());
    CHECK(block.at(35, 20) == doctest::Approx(1));
    CHECK(block.at(34.6, 20) == doctest::Approx(0.6));
    CHECK(block.at(34.2, 7.2) > 0.05);                      // a round corner wouldn't reach here
    CHECK(block.between(Letters, -Far, -1.5).most == 0);
    CHECK(block.at(38.4, 20) == 0);
}

TEST_CASE_FIXTURE(TStampMaker, "a fine tool takes the corners that a large one leaves, and a strip is as wide as it was set")
{
    StoreToolRecord(0, {.FEt = 1, .FrS = 0.25f, .SnR = 0.25f, .WSt = 1});
    stamp.Passes[0] = {0, PassCorners}, stamp.Passes[1] = {1, PassFlat};
    stamp.Clearing = ClearStrip, stamp.ClearingWidth = 2;
    make(RunStampPasses, "f1");
    const auto paths = Collected();
    CHECK(CollectPathTools(paths).size() == 3);
    const TBlock block(paths);
    CHECK(milledSide(block, -Far, -Hair).most == 0);
    CHECK(milledSide(block, 0.1, 4.9).least == 1);
    CHECK(milledSide(block, 5.2, Far).most == 0);
    CHECK(TBlock(ReadVectorFile(WLayerFileName(0))).at(7.8, 20) == 0);       // there the large one is enough

    StoreToolRecord(0, {.FEt = 1, .FrS = 0.25f, .FWi = 10, .SnR = 3, .WSt = 1});
    make(RunStampPasses, "f1");
    CHECK(TBlock(Collected()).at(7.9, 20) == 1);            // its flanks lie in the corners alone
}

TEST_CASE_FIXTURE(TStampMaker, "a stamp that isn't made leaves the paths of the last one")
{
    make(RunStampPasses, "f1");
    const auto before = Text(Collected());
    SUBCASE("no tool")
    {
        stamp.Passes[0].Tool = -1;
        make(RunStampPasses, "f1 [OK] esc");
    }
    SUBCASE("corners without a larger tool, in the last row too")
    {
        for (int16_t i = 0; i < MostStampPasses; i++) {
            StoreToolRecord(50 + i, {.FEt = 1, .FrS = 0.1f * float(i + 1), .WSt = 1});
            stamp.Passes[i] = {int16_t(50 + i), i + 1 < MostStampPasses ? PassFlat : PassCorners};
        }
        make(RunStampPasses, "f1 [OK] esc");
    }
    SUBCASE("radii that fall")
    {
        stamp.Passes[0].Tool = 1, stamp.Passes[1].Tool = 0;
        make(RunStampPasses, "f1 [Nein] esc");
    }
    SUBCASE("a strip narrower than a pass")
    {
        stamp.Clearing = ClearStrip, stamp.ClearingWidth = 0.05f;
        make(RunStampPasses, "f1 [OK]");
    }
    SUBCASE("a special tool without room")
    {
        StoreToolRecord(0, {.FEt = 1, .FrS = 20, .SnR = 20, .WSt = 1});
        correction.SpecialTool = {.CuttingHeight = 1, .PassDepth = 1, .Form = StampRecessed};
        make(RunSpecialStamp, "#11 [OK]");
    }
    SUBCASE("contours that cross")
    {
        WriteVectorFile(StampSourceFile, Letters + Rectangle(25, 2, 38, 10));
        make(RunStampPasses, "f1 [OK]");
    }
    CHECK(Text(Collected()) == before);
}

TEST_CASE_FIXTURE(TStampMaker, "letters of a text that run into each other pass the checks for crossings, and are milled as one shape")
{
    const auto before = std::exchange(DrawingTexts.vectors, [](int) { return Rectangle(8, 8, 22, 30) + Rectangle(18, 12, 34, 26); });
    Draw(Rectangle(39, 8, 45, 30), false);
    TVectorArray paths;
    SUBCASE("of a stamp")
    {
        ExtractLayerWithTexts(StampSourceFile, 0);
        make(RunStampPasses, "f1");
        paths = Collected();
    }
    SUBCASE("of a layer")
    {
        auto table = GetParam(LayerCorrectionBlock);
        table[0].TargetLayer = Target, table[0].MachiningSide = SideRaised;
        PutParam(LayerCorrectionBlock, table);
        run(MillLayer, "f1");
        paths = Paths();
    }
    DrawingTexts.vectors = before;
    const TBlock block(paths);
    CHECK(block.where([](double x, double y) { return x > 8.1 && x < 33.9 && y > 12.1 && y < 25.9; }).most == 0);
    CHECK(block.at(28, 27.2) == doctest::Approx(1));
}

TEST_CASE_FIXTURE(TStampMaker, "what is milled out after a mirrored stamp reads as it is drawn, and the next raised one is offered mirrored again")
{
    TTextLineRecord line;
    line.text = "Tor";
    WriteTextLine(1, line);
    correction.SpecialTool = {.CuttingAngle = Graver.FWi, .Form = StampRecessed};
    for (const auto& [command, steps] : {std::pair(&RunStampPasses, "f1"), {&RunSpecialStamp, "#11"}}) {
        stamp.Form = StampRaised;
        make(RunStampPasses, "f1 [Ja]");
        stamp.Form = StampRecessed;
        CHECK(milledSide(TBlock(Collected()), -Far, -Hair).most > 0);
        make(command, steps);
        CHECK(milledSide(TBlock(Collected()), -Far, -Hair).most == 0);
    }
}

TEST_CASE_FIXTURE(TStampMaker, "passes are typed into their window")
{
    stamp.Clearing = ClearNothing;
    make(RunStampPasses, "enter enter 1 f1");
    CHECK(+GetParam(StampBlock).Passes[1].Tool == 1);
    CHECK(+ReadToolFromPathFile(WLayerFileName(1)).WSt == 2);
}

TEST_CASE_FIXTURE(TStampMaker, "who leaves a menu behind the stamp's window by Esc, and accepts, gets the stamp")
{
    const auto centre = ScreenCentreCell();
    Script::Click(centre.x + 150, centre.y + 60);           // the group of tools
    make(RunStampPasses, "esc f1");
    CHECK(CollectPathTools(Collected()).size() == 2);
    correction.SpecialTool.CuttingAngle = Graver.FWi;
    make(RunSpecialStamp, "#9 esc ~1,1 #11");           // the menu of clearings
    REQUIRE(!Collected().empty());
    CHECK(+CollectPathTools(Collected())[0].Tool.DepthPassMark == 1);
}

TEST_CASE_FIXTURE(TStampMaker, "a parameter set brings its tools back, and a damaged one changes nothing")
{
    const auto withFile = [](const auto& action) {
        Script::PressKeys("JOB.AKV\r");
        action();
    };
    stamp.Passes[1] = {1, PassFlat}, stamp.ClearingAngle = 30;
    withFile([&] { SaveParameterSet(stamp); });
    StoreToolRecord(1, {});
    TStampParams loaded;
    withFile([&] { LoadParameterSet(loaded); });
    CHECK(std::memcmp(&loaded, &stamp, sizeof stamp) == 0);
    CHECK(+ReadToolRecord(1).FrS == 1.5f);

    WriteWholeFile("JOB.AKV", ReadWholeFile("JOB.AKV").substr(0, 300));
    loaded.ClearingAngle = 5;
    withFile([&] {
        Script::PressButton("OK");
        LoadParameterSet(loaded);
    });
    CHECK(+loaded.ClearingAngle == 5);
    CHECK(+ReadToolRecord(0).FWi == 45);
}

TEST_CASE("tiles are the areas that can be finished by themselves, from the upper left on")
{
    const auto drawing = Rectangle(50, 0, 60, 10) + Letters;
    const auto recessed = SplitContoursIntoTiles(drawing, false, TilesInRows);
    REQUIRE(recessed.inside.size() == 3);
    CHECK(Area(recessed.inside[0]) == 22 * 22 - 14 * 14 + 4 * 4);
    CHECK(Area(recessed.inside[2]) == 100);
    const auto raised = SplitContoursIntoTiles(drawing, true, TilesInRows);
    REQUIRE(raised.inside.size() == 1);
    CHECK(Area(raised.inside[0]) == 14 * 14 - 4 * 4);
    CHECK(SplitContours(raised.outermost).size() == 3);
}

TEST_CASE_FIXTURE(TStampMaker, "a special tool goes down pass by pass, each a little farther out")
{
    for (const float plungeAngle : {90.0f, 30.0f}) {
        CAPTURE(plungeAngle);
        StoreToolRecord(0, {.FEt = 1, .FrS = 0.6f, .FWi = 8, .SnR = 3, .EVZ = 0.6f, .WSt = 1});
        correction.SpecialTool = {.CuttingHeight = 2.5f, .CuttingAngle = 10, .PassDepth = 1, .PlungeAngle = plungeAngle, .Form = StampRaised};
        make(RunSpecialStamp, "#11");
        const auto paths = Collected();
        std::vector<float> reached;
        for (const auto& path : CollectPathTools(paths)) reached.push_back(+path.Tool.FEt);
        CHECK(reached == std::vector<float>{1, 2, 2.5f});
        CHECK(FastestRamp(paths, 0) < 0.62);
        CHECK(paths[size_t(WholeOfFloat(paths[0].z))].kind == KindBoxMin);
        const TBlock block(paths);
        CHECK(milledSide(block, -Far, -0.01).most == 0);
        CHECK(milledSide(block, 0.8, Far).least == doctest::Approx(2.5));
        CHECK(block.deepest() == doctest::Approx(2.5));
    }
    const auto copy = [] { CopyLayoutInRows(CopyRow, PathLayers3D, false); };
    const auto depths = [] {
        std::string text;
        for (const auto& path : CollectPathTools(Collected())) text += RealToText(0, 1, path.Tool.FEt) + ' ';
        return text;
    };
    make(copy, "2 60 0");
    CHECK(depths() == "1.0 2.0 2.5 1.0 2.0 2.5 ");
    correction.SpecialTool.CuttingAngle = 7;                // the tool is wider above, and would cut the edge away
    ClearWLayerFiles();
    make(RunSpecialStamp, "#11 [OK] esc");
    CHECK(Collected().empty());
}

TEST_CASE_FIXTURE(TStampMaker, "the tip of a profile stamp's tool follows the profile all over the inside, once however often it is made")
{
    TVectorArray profile;
    for (int i = 0; i <= 8; i++) profile.push_back({i == 0 ? KindContour : KindPoint, 0.25f * float(i), 0.125f * float(i), 0});
    WriteVectorFile("VekAR12.TMP", profile);
    StoreToolRecord(0, {.FEt = 1, .FrS = 0.05f, .FWi = 30, .SnR = 3, .WSt = 1});
    for (const int method : {0, 1, 2, 3, 3 + 4}) {
        CAPTURE(method);
        correction.ProfileMethod = method;
        make([] { CHECK(MillProfileStamp()); }, "");
        const auto paths = Collected();
        CHECK(CollectPathTools(paths).size() == 1);
        double worst = 0;
        for (const auto& r : paths)
            if (r.kind == KindLine) worst = std::max(worst, r.z - std::min(DistanceTo(Letters, r.x, r.y) / 2, 1.0));
        CHECK(worst < (method == 1 ? 0.05 : 0.02));         // that one measures to points of the contours, a step apart
        const TBlock block(paths);
        CHECK(block.between(Letters, -Far, -0.1).most == 0);
        CHECK(block.between(Letters, 0.95, 1.05).least > 0.2);
        CHECK(block.between(Letters, 2.1, Far).least > 0.7);
    }
}

TEST_CASE_FIXTURE(TStampMaker, "a profile that begins outside of the contours is cut there too")
{
    WriteVectorFile("VekAR12.TMP", TVectorArray{{KindContour, -1.2f, 0}, {KindPoint, -0.6f, 0.2f}, {KindPoint, 0.6f, 0.5f}, {KindPoint, 1, 0.7f}});
    StoreToolRecord(0, {.FEt = 1, .FrS = 0.25f, .SnR = 0.25f, .WSt = 1});
    correction.ProfileMethod = 2;
    make([] { CHECK(MillProfileStamp()); }, "");
    const TBlock block(Collected());
    for (const auto& [x, depth] : {std::pair{34.0, 0.0}, {34.4, 0.2}, {35.6, 0.5}, {36.0, 0.7}, {38.4, 0.7}}) CHECK(block.at(x, 20) == doctest::Approx(depth));
}

TEST_CASE_FIXTURE(TStampMaker, "no tool of a stamp touches the face of irregular shapes")
{
    std::mt19937 random(11);
    StoreToolRecord(2, {.FEt = 1, .FrS = 0.2f, .SnR = 0.2f, .WSt = 3});
    stamp.Passes[0] = {2, PassCorners}, stamp.Passes[1] = {1, PassFlat};
    for (int shape = 0; shape < 8; shape++) {
        CAPTURE(shape);
        const auto face = Moved(Star(random, 14, 7, 13), 0, 14, 20) + Turned(Moved(Blob(random, 60, 3.5, 0.3), 0, 14, 20)) +
            Moved(Blob(random, 90, 7, 0.8), 0, 39, 20);
        WriteVectorFile(StampSourceFile, face);
        stamp.Form = shape % 2 ? StampRaised : StampRecessed;
        stamp.Clearing = shape % 4 < 2 ? ClearZigzag : ClearRingsAndRest;
        if (shape == 4) stamp.Passes[0] = {0, PassWithFlank};
        make(RunStampPasses, "f1");
        const TBlock block(Collected());
        CHECK((stamp.Form == StampRaised ? block.between(face, Hair, Far) : block.between(face, -Far, -Hair)).most == 0);
    }
}

TEST_CASE_FIXTURE(TStampMaker, "a profile that ends at the surface leaves the inside alone")
{
    WriteVectorFile("VekAR12.TMP", TVectorArray{{KindContour, 0, 1}, {KindPoint, 0.5f, 0.4f}, {KindPoint, 0.99f, 0.01f}, {KindPoint, 1, 0}});
    for (const int method : {2, 3}) {
        CAPTURE(method);
        correction.ProfileMethod = method;
        make([] { CHECK(MillProfileStamp()); }, "");
        double farthest = 0;
        for (const auto& r : PointsOf(Collected())) farthest = std::max(farthest, DistanceTo(Letters, r.x, r.y));
        CHECK(farthest == doctest::Approx(1).epsilon(0.05));
    }
}

TEST_CASE_FIXTURE(TStampMaker, "a new stamp goes out whole, whatever was left out of the one before")
{
    std::ranges::fill(correction.PathLayers, uint8_t(0));
    make(RunStampPasses, "f1");
    const auto all = Collected();
    WriteLayersToVectorFile("VekAR1.TMP", CollectPathLayers | CollectChosen);
    CHECK(!all.empty());
    CHECK(ReadVectorFile("VekAR1.TMP").size() == all.size());
}

TEST_CASE_FIXTURE(TStampMaker, "a new path beside older ones doesn't make these new")
{
    const auto draw = [](const TVectorArray& drawing) { WriteVectorFile(LayerFileName(0), drawing), CountAllLayers(); };
    draw(Letters);
    make(RunStampPasses, "f1");
    const auto old = ReadVectorFile(WLayerFileName(0));
    draw(Moved(Letters, 0, 5, 0));
    StoreStampLayers({{StampProfileLayer, old}}, false);
    const auto paths = PathsOfModule(Collected());
    CHECK(paths.front().change == 0);
    CHECK(paths.back().change > 0);
}

TEST_CASE_FIXTURE(TStampMaker, "path layers are switched by a click and the switches by their letters, unless the window is cancelled")
{
    for (const bool accepted : {false, true}) {
        PutParam(CorrectionBlock, correction);
        Script::Click((ScreenMaxX - 448) / 8 * 8 + 170, WorkTop / 16 * 16 + 16 + 70);      // second column, second row
        Plan(accepted ? "enter n f1" : "enter n esc");
        CHECK(ChooseStampLayers() == accepted);
        const auto chosen = GetParam(CorrectionBlock);
        CHECK(std::ranges::count(chosen.PathLayers, 0) == accepted);
        CHECK(chosen.PathLayers[4] == !accepted);
        CHECK(chosen.LayerChoice1 == 0);
        CHECK(chosen.LayerChoice2 == accepted);
    }
}
