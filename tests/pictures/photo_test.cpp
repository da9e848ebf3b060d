#include "pictures/photo/hatch_cut.h"
#include "pictures/photo/line_cut.h"
#include "pictures/photo/photo_hatching.h"
#include "pictures/photo/raster_cut.h"
#include "pictures/photo/raster_pages.h"
#include "pictures/photo/stone_blasting.h"
#include "platform/picture.h"
#include "post/dialects.h"
#include "post/writer.h"
#include "program/user.h"
#include "relief/relief_drawing.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "ui/widgets/choice_box.h"

namespace {

constexpr float Left = 10, Bottom = 20;

// 30 x 20 mm beside the origin and 0.5 mm high.
TReliefGrid PhotoOf(int (*grey)(int row, int column))
{
    auto photo = AllocReliefGrid(InitReliefHeader({.rows = 80, .columns = 120, .spacingX = 0.25f, .spacingY = 0.25f, .zFactor = 0.002f,
                                                   .originX = Left, .originY = Bottom}));
    for (int row = 0; row < photo.rows(); row++)
        for (int column = 0; column < photo.columns(); column++) photo.at(row, column) = int16_t(grey(row, column));
    UpdateGridRange(photo);
    return photo;
}
int BlackAtLeft(int, int column) { return column < 60 ? 0 : 250; }
int DarkSpot(int row, int column) { return std::min(int(std::hypot(row - 40, column - 40) * 7), 250); }

TExtents3D BoxOfCuts(const TVectorArray& paths)
{
    TExtents3D box;
    for (const auto& r : paths) {
        if (r.kind != KindLine && r.kind != KindPoint) continue;
        box.min = {KindBoxMin, std::min(+box.min.x, +r.x), std::min(+box.min.y, +r.y), 0};
        box.max = {KindBoxMax, std::max(+box.max.x, +r.x), std::max(+box.max.y, +r.y), std::max(+box.max.z, +r.z)};
    }
    return box;
}

void SaveHalfBlackPicture()                    // 19.5 x 9.5 mm
{
    TPicture picture{.width = 40, .height = 20, .bits = 8, .dotsPerInch = 50.8f};
    for (int i = 0; i < 40 * 20; i++) picture.pixels.push_back(i % 40 < 20 ? 0 : 255);
    for (uint32_t i = 0; i < 256; i++) picture.palette.push_back(i * 0x010101);
    REQUIRE(SavePicture("HALF.BMP", picture));
}

struct TPhotographer : TProgramUser {
    void press(Key key) const
    {
        waitForButtons();
        Script::PressKey(key);
        waitForButtons();
    }
    void start(int line) const { pick(line); }          // the last one of a page
    static TVectorArray result() { return VectorRecordCount(WLayerFileName(0)) > 0 ? ReadVectorFile(WLayerFileName(0)) : TVectorArray{}; }
};

}  // namespace

TEST_CASE_FIXTURE(TProgramUser, "the factory values of photo machining lie in the fields that read them")
{
    const auto stored = ReadPhotoParams();
    const TPhotoCutParams expected;
    CHECK(std::memcmp(&stored, &expected, sizeof stored) == 0);
}

TEST_CASE("the grey curve bends the middle tones and keeps the deepest point")
{
    const struct { float value, low, high; } cases[] = {{0.01f, 0.5f, 0.5f}, {0.5f, 0, 0.2f}, {-0.5f, 0.8f, 1}};
    for (const auto& c : cases) {
        TVectorArray path{{KindLine, 0, 0, 0.5f}, {KindLine, 0, 0, 2}};
        RemapPathDepths(path, c.value);
        CHECK((path[0].z >= c.low && path[0].z <= c.high));
        CHECK(+path[1].z == doctest::Approx(2));
    }
}

TEST_CASE_FIXTURE(TProgramUser, "dots meander over the bright pixels from the top")
{
    TReliefGrid photo{InitReliefHeader({.rows = 2, .columns = 3, .rawMax = 10}), {10, 5, 10, 10, 10, 0}};
    std::string visited;
    const auto dots = GenerateThresholdDots(photo, false, DrilledDots).value();
    for (const auto& r : dots)
        if (r.kind == KindPoint) visited += std::to_string(int(r.x)) + std::to_string(int(r.y)) + " ";
    CHECK(visited == "01 11 20 00 ");
    CHECK(std::ranges::count(GenerateThresholdDots(photo, true, BlastedDots).value(), KindContour28, &TVectorRecord::kind) == 2);
}

TEST_CASE_FIXTURE(TProgramUser, "every raster cuts the dark half where it lies, as deep as a cell is wide")
{
    const struct { int16_t method; float depth; } cases[] = {
        {RasterHoles, 0.5f}, {RasterVCross, 0.5f}, {RasterDepthLine, 0.5f}, {RasterSteps, 0.5f}, {Dither9, 0}, {Dither16, 0}, {Dither25, 0},
    };
    for (const auto& c : cases) {
        CAPTURE(c.method);
        const auto box = BoxOfCuts(RasterCutPaths(PhotoOf(BlackAtLeft), {.RasterCount = 100, .RasterMethod = c.method, .Scatter = 0}, 1).value());
        CHECK((box.min.x >= Left && box.min.x < Left + 1.1f));
        CHECK(std::abs(box.max.x - (Left + 15)) < 0.8f);
        CHECK((box.min.y > Bottom && box.max.y > Bottom + 19 && box.max.y < Bottom + 20));
        CHECK(+box.max.z == doctest::Approx(c.depth));
    }
    const auto below0 = PhotoOf([](int row, int column) { return BlackAtLeft(row, column) - 125; });
    CHECK(+BoxOfCuts(RasterCutPaths(below0, {.RasterCount = 100}, 1).value()).max.z == doctest::Approx(0.5));
    CHECK(std::isfinite(BoxOfCuts(RasterCutPaths(PhotoOf([](int, int) { return 0; }), {.FlankAngle = 0}, 1).value()).max.z));
    const auto crosses = RasterCutPaths(PhotoOf(BlackAtLeft), {.FlankAngle = 20, .RasterCount = 100, .RasterMethod = RasterVCross}, 1).value();
    CHECK(+BoxOfCuts(crosses).min.x == doctest::Approx(Left));                 // each stays in its cell, with a slim tool too
}

TEST_CASE_FIXTURE(TProgramUser, "a raster has all cells that fit into the picture's width, the last one too")
{
    const auto photo = PhotoOf([](int, int) { return 0; });                    // 29.75 mm wide
    for (const auto& [cell, cells] : {std::pair{1.0625f, 28}, {4.25f, 7}, {4.0f, 7}}) {
        CAPTURE(cell);
        const auto holes = RasterCutPaths(photo, {.TipWidth = cell / 8, .RasterCount = 16, .RasterMethod = RasterHoles}, 1).value();
        CHECK(+BoxOfCuts(holes).max.x == doctest::Approx(Left + cell * (float(cells) - 0.5f)));
    }
}

TEST_CASE_FIXTURE(TProgramUser, "inverted dots are densest where the picture is white")
{
    const auto photo = PhotoOf(BlackAtLeft);
    for (const int16_t method : {Dither9, Dither16, Dither25}) {
        const auto dotsWithin = [&](bool inverts, float left, float right) {
            const auto dots = RasterCutPaths(photo, {.RasterMethod = method, .Scatter = 0, .Invert = inverts}, 1).value();
            return std::ranges::count_if(dots, [=](const auto& r) { return r.kind == KindPoint && r.x > Left + left && r.x < Left + right; });
        };
        CHECK(dotsWithin(true, 17, 28) == dotsWithin(false, 2, 13));
        CHECK(dotsWithin(true, 2, 13) == 0);
    }
}

TEST_CASE("a wide raster widens the tip, and a new tip keeps the spacing")
{
    TPhotoCutParams params;
    SetRasterSpacing(params, 50);
    CHECK(+params.TipWidth == doctest::Approx(0.142).epsilon(0.001));
    SetRasterTip(params, 0.5f);
    CHECK(RasterCellSize(params) == doctest::Approx(50));
}

TEST_CASE("nothing is burnt across a dark stretch")
{
    const TVectorArray draped{{KindContour, 0, 0, 1}, {KindLine, 1, 0, 1.2f}, {KindLine, 2, 0, 0.005f}, {KindLine, 3, 0, 0}, {KindLine, 4, 0, 0.5f}};
    const TVectorArray expected{{KindContour, 1, 0, 0}, {KindLine, 1, 0, 1}, {KindLine, 1, 0, 0}, {KindLine, 3, 0, 0}, {KindLine, 4, 0, 0.5f}};
    CHECK(Text(ThresholdFilterPaths(draped, 0.01f, 1)) == Text(expected));
}

TEST_CASE_FIXTURE(TProgramUser, "waves and rings of every shape fill the picture and stay on it")
{
    for (const int shape : {1, 2, 3, 4, 5, 6, 10, 14, 18}) {
        CAPTURE(shape);
        const auto box = BoxOfCuts(LineCutPaths({.Meander = 1, .Crossed = 1, .LineShape = int16_t(shape)}, PhotoOf(DarkSpot).header));
        CHECK(std::abs(box.min.x - Left) + std::abs(box.max.x - Left - 30) + std::abs(box.min.y - Bottom) + std::abs(box.max.y - Bottom - 20) < 0.01f);
    }
}

TEST_CASE_FIXTURE(TProgramUser, "levels are hatched the closer the darker they are, and a picture of one grey has none")
{
    TPhotoLayerSettings settings{.AngleMode = AngleAlternates};
    settings.Tool.FrS = 0.05f;
    CHECK(PhotoLayerSpacing(settings, 1) == doctest::Approx(2.4));
    CHECK(PhotoLayerSpacing(settings, 16) == doctest::Approx(0.15));
    settings.Layers = 4;
    CHECK(PhotoLayerAngle(settings, 1) == 45);
    CHECK(PhotoLayerAngle(settings, 2) == 90);

    const auto paths = PhotoLayerPaths(PhotoOf(BlackAtLeft), settings).value();
    double length = 0;
    for (size_t i = 1; i < paths.size(); i++)
        if (paths[i].kind == KindPoint) length += std::hypot(paths[i].x - paths[i - 1].x, paths[i].y - paths[i - 1].y);
    CHECK(length == doctest::Approx(2 * 15 * 20 / 0.15).epsilon(0.05));        // the darkest level alone, in two directions
    CHECK(+BoxOfCuts(paths).max.x < Left + 15.3f);
    CHECK((BoxOfCuts(paths).min.x >= Left && BoxOfCuts(paths).min.y >= Bottom));
    CHECK(PhotoLayerPaths(PhotoOf([](int, int) { return 7; }), settings).value().empty());
}

TEST_CASE_FIXTURE(TProgramUser, "every pattern of the hatch cut reaches the depth of black and leaves white alone")
{
    PreparePhotoTool();
    for (int16_t strategy = 0; strategy < 10; strategy++) {
        CAPTURE(strategy);
        const auto box = BoxOfCuts(HatchCutPaths(PhotoOf(BlackAtLeft), {.HatchStrategy = strategy}, ReadToolRecord(0), HatchMilled).value());
        CHECK(+box.max.z == doctest::Approx(0.5));
        CHECK((box.min.x >= Left && box.max.x < Left + 15.6f));
    }
}

TEST_CASE_FIXTURE(TPhotographer, "each way of the module leaves paths over the dark spot, and the user's tool and palette stay")
{
    auto photo = PhotoOf(DarkSpot);
    SaveWorkGrid(photo, ReliefFileName);
    auto mine = ReadToolRecord(0);
    mine.FrS = 3;
    mine.WSt = 4;
    StoreToolRecord(0, mine);
    auto view = GetParam(ViewBlock);
    view.PaletteKind = 1007;
    PutParam(ViewBlock, view);

    choose(Photo);
    for (const auto& [command, lines] : {std::pair{1763, 8}, {1764, 12}, {1790, 9}, {1798, 15}, {1765, 0}}) {
        choose(command);
        if (lines > 0) start(lines);
        else press(Key::F1), press(Key::F1);
        Script::Call([shown = command] {
            CAPTURE(shown);
            const auto box = BoxOfCuts(result());
            CHECK(std::abs((box.min.x + box.max.x) / 2 - (Left + 10)) < 1);
            CHECK(std::abs((box.min.y + box.max.y) / 2 - (Bottom + 10)) < 1);
            WriteVectorFile(WLayerFileName(0), {});
        });
    }
    choose(CommandLeaveModule);
    run();
    CHECK(+ReadToolRecord(0).FrS == 3);
    CHECK(+GetParam(ViewBlock).PaletteKind == 1007);
    CHECK(LoadReliefGridAsWork(ReliefFileName).cells == photo.cells);
}

TEST_CASE_FIXTURE(TPhotographer, "the jobs take a picture to a program and leave the shared settings as they were")
{
    SaveHalfBlackPicture();
    const struct { int command, lines; const char* file; } jobs[] = {
        {1792, 4, "a.NC"}, {1791, 8, "b.NC"}, {1794, 8, "c.TAP"}, {1795, 7, "d.NC"}, {1796, 8, "e.DIN"}, {1797, 7, "f.DIN"},
    };
    for (const auto& job : jobs) {
        const bool blasts = job.command == 1792, typesCorner = job.command == 1791;
        choose(job.command);
        Script::PressKeys("HALF.BMP\r");
        waitForButtons();
        press(Key::Down);
        Script::PressKeys("39\r");             // twice as wide, and so twice as high
        press(Key::F1);
        start(job.lines);
        if (typesCorner) {
            Script::PressButton("[ext]");
            Script::PressKeys("30\r");         // Enter takes the corner, the next one the form
            Script::PressKeys("\r");
        } else if (!blasts) {
            Script::PressKeys("\x1B");         // the zero point stays
        }
        Script::PressButton("Ja");
        Script::PressKeys(job.file + std::string("\r"));
        waitForButtons();
        Script::Call([=] {
            CAPTURE(job.command);
            const auto box = BoxOfCuts(result());
            CHECK(std::abs(box.max.x - (blasts ? 39 : 19.5f)) < 0.6f);
            CHECK(std::abs(box.max.y - 19) < 1);
            const auto program = ReadWholeFile(job.file);
            CHECK((program.find("G1 S15000") == std::string::npos) == blasts);         // black gets a laser's full power
            CHECK(program.find("M30") != std::string::npos);
            if (!blasts) CHECK((program.find("X30") != std::string::npos) == typesCorner);
        });
    }
    run();
    CHECK(+ReadDinIsoSettings().StartX == -9999);
    CHECK(+ReadPhotoParams().ToolNumber == 0);
    CHECK(+ReadPhotoParams().PassDepth == 1);
}

TEST_CASE_FIXTURE(TPhotographer, "both wizards lead from the picture to paths, and Esc in a number's box doesn't stop them")
{
    constexpr int next = 6, end = 9;
    SaveHalfBlackPicture();
    choose(Photo);
    for (const int wizard : {1753, 1754}) {
        choose(wizard);
        start(1);
        Script::PressKeys("HALF.BMP\r");
        press(Key::F1);
        for (const int entry : {next, next, 4}) start(entry);
        if (wizard == 1753) start(2);     // the raster
        start(2);
        Script::PressKeys("\x1B");
        start(wizard == 1753 ? 8 : 9);
        Script::Call([] {
            CHECK(std::abs(BoxOfCuts(result()).max.x - 9.75f) < 0.7f);
        });
        start(end);
    }
    choose(CommandLeaveModule);
    run();
}

TEST_CASE_FIXTURE(TPhotographer, "paths of a picture that has changed since are asked about; the next one begins without them, and undo brings them back")
{
    SaveHalfBlackPicture();
    auto photo = PhotoOf(DarkSpot);
    SaveWorkGrid(photo, ReliefFileName);
    choose(Photo);
    choose(LoadImage);
    Script::PressKeys("HALF.BMP\r");
    press(Key::F1);
    choose(RasterCut);
    start(8);
    Script::Call([] { CHECK(!result().empty()); });
    SUBCASE("its choice was undone")
    {
        choose(UndoReliefStep);
        Script::PressButton("Ja");
    }
    SUBCASE("it was mirrored")
    {
        Script::MoveMouse(600, 500);
        choose(MirrorOrTurnRelief);
        pick(2);
    }
    choose(ModuleOutput);
    Script::Call([] { CHECK(LastQuestion.starts_with(GetProgramText(6760))); });
    Script::PressKeys("\r");
    waitForButtons();
    Script::Call([] { CHECK(!result().empty()); });
    choose(LoadImage);
    Script::PressKeys("HALF.BMP\r");
    press(Key::F1);
    Script::Call([] { CHECK(result().empty()); });
    choose(UndoReliefStep);
    Script::PressButton("Ja");
    Script::Call([] { CHECK(!result().empty()); });
    choose(CommandLeaveModule);
    run();
}

TEST_CASE_FIXTURE(TPhotographer, "the photo program asks once for a name, then writes there and not into a laser's program")
{
    SaveHalfBlackPicture();
    PutParam(OutputFolderBlock, TText<255>(DataFolder));
    choose(Photo);
    choose(LoadImage);
    Script::PressKeys("HALF.BMP\r");
    press(Key::F1);
    choose(PhotoProgram);
    Script::PressKeys("MILL\r");
    waitForButtons();
    Script::Call([] {
        CHECK(ReadWholeFile("MILL.TXT").find("M30") != std::string::npos);
        DeleteFileIfThere("MILL.TXT");
        ExportDinIso(WLayerFileName(0), 107);
    });
    Script::PressKeys("LASER\r");
    waitForButtons();
    choose(PhotoProgram);
    choose(CommandLeaveModule);
    run();
    CHECK(FileThere("MILL.TXT"));
    CHECK(FileThere("LASER.NC"));
}

TEST_CASE_FIXTURE(TProgramUser, "Esc stops a raster, and the paths before it stay")
{
    auto photo = PhotoOf(DarkSpot);
    SaveWorkGrid(photo, ReliefFileName);
    REQUIRE(GenerateRasterCut(photo, {}));
    const auto before = ReadWholeFile(WLayerFileName(0));
    PushKey(27);
    Script::PressButton("Ja");
    CHECK(!GenerateRasterCut(photo, {.RasterMethod = RasterSteps}));
    CHECK(ReadWholeFile(WLayerFileName(0)) == before);
}
