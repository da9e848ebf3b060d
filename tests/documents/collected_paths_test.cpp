#include "documents/collected_paths.h"

#include "edit/path_collection.h"
#include "edit/user.h"
#include "paths/contours.h"
#include "paths/shapes.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/layer_choice.h"
#include "store/path_header.h"
#include "support/menus.h"

namespace {

void WritePath(float x, int number = 1)        // of one line, as machining leaves it
{
    TVectorArray path;
    StartPathHeader(path, number, {}, 0);
    path.insert(path.end(), {Start(x, 10), P(x, 30)});
    WriteVectorFile("WLayer0.TMP", path);
}

std::string Paths(const std::string& file)     // where each begins
{
    std::string places;
    for (const auto& r : ReadVectorFile(file))
        if (r.kind == KindContour) places += std::to_string(int(r.x)) + ' ';
    return places;
}

}  // namespace

TEST_CASE_FIXTURE(TDrawingUser, "collected paths go into a layer of the drawing, which keeps its contents if the user wants")
{
    WritePath(10);
    WriteVectorFile("Layer5.TMP", TVectorArray{Start(70, 1), P(70, 5)});
    CountAllLayers();
    LayerWindowProc = [](int, TLayerFlags&) { CurrentLayer = 5; return true; };
    Script::PressKeys("\x1B");
    CopyLayerInto(PathLayers3D);
    CHECK(LayerRecordCounts[5] == 2);
    Script::PressKey(Key::F1);                // append, as Enter does
    CopyLayerInto(PathLayers3D);
    CHECK(LayerRecordCounts[5] == 17);
    CHECK_FALSE(PathsWait(PathLayers3D));
    CHECK(RestoreUndoSnapshot(false));
    CHECK(PathsWait(PathLayers3D));           // to be put out, as before
    ChooseMiddleAnswer();                     // replace
    CopyLayerInto(PathLayers3D);
    CHECK(Paths("Layer5.TMP") == "10 ");
    CHECK(LayerRecordCounts[5] == 15);
    CHECK(CurrentLayer == 0);
    CHECK(RestoreUndoSnapshot(false));
    CHECK(Text(ReadVectorFile("Layer5.TMP")) == "11(70 1) 10(70 5)");
    LayerWindowProc = nullptr;
}

TEST_CASE_FIXTURE(TDrawingUser, "paths that were made anew take the place of those that were copied before, others an empty layer")
{
    LayerWindowProc = [](int, TLayerFlags&) { return true; };          // the layer that is proposed
    HighestLayer = 31;
    CountAllLayers();
    const auto copy = [](float x, const char* picture) {
        WritePath(x);
        WriteWholeFile(ReliefOfPhotoFile, picture);
        CopyLayerInto(PathLayers3D);
    };
    copy(10, "1: first");
    copy(10, "1: first");
    CHECK(Paths("Layer16.TMP") == "10 ");
    copy(60, "1: second");
    CHECK(Paths("Layer17.TMP") == "60 ");
    WritePath(60, 2);                         // finishing, with the tool of the roughing
    CopyLayerInto(PathLayers3D);
    CHECK(Paths("Layer17.TMP") == "60 ");
    CHECK(Paths("Layer18.TMP") == "60 ");

    auto cutOut = ReadVectorFile("Layer17.TMP");
    for (auto& r : cutOut)
        if (r.kind == KindToolCorner) r.y = 0;            // a path that milling put there
    AppendVectorFile("Layer16.TMP", cutOut);
    copy(10, "1: third");                     // before the part is cut out
    CHECK(Paths("Layer16.TMP") == "10 60 ");
    copy(80, "3: photograph");
    WritePath(80, 2);                         // as lines, in place of dots
    CopyLayerInto(PathLayers3D);
    CHECK(Paths("Layer19.TMP") == "80 ");
    CHECK(!FileThere("Layer20.TMP"));
    CHECK(Script::Done());
    LayerWindowProc = nullptr;
}

TEST_CASE_FIXTURE(TDrawingUser, "the path of a changed drawing takes the place of the old one, that of another drawing doesn't")
{
    LayerWindowProc = [](int, TLayerFlags&) { return true; };
    HighestLayer = 31;
    const auto small = Rectangle(40, 30, 44, 34), large = Rectangle(20, 10, 60, 50);
    const struct { TVectorArray drawn, drawnThen, milledThen; const char* paths; } cases[] = {
        {small, small, small, "60 "},                      // with another depth
        {small, large, large, "60 "},                      // a longer name
        {small, Moved(small, 0, 30, 0), Moved(small, 0, 30, 0), "60 "},
        {small, JoinContours({small, large}), large, "10 "},           // around an emblem
    };
    for (const auto& c : cases) {
        CAPTURE(&c - cases);
        for (const int layer : {16, 17}) DeleteFileIfThere(LayerFileName(layer));
        WriteWholeFile(ReliefOfPhotoFile, "4: some stamp");
        const auto copy = [](const TVectorArray& drawn, const TVectorArray& milled, float x) {
            WriteVectorFile("Layer0.TMP", drawn);
            CountAllLayers();
            WritePath(x);
            CopyLayerInto(PathLayers3D, 0, milled);
        };
        copy(c.drawn, c.drawn, 10);
        copy(c.drawnThen, c.milledThen, 60);
        CHECK(Paths("Layer16.TMP") == c.paths);
    }
    LayerWindowProc = nullptr;
}
