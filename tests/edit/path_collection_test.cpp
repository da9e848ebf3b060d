#include "edit/path_collection.h"

#include "edit/user.h"
#include "services/parameter_store.h"
#include "store/correction_parameters.h"
#include "store/layer_choice.h"
#include "store/path_header.h"

namespace {

// A path of one line, as machining leaves it before its header is complete.
void WritePath(const std::string& file, float x, bool ended)
{
    TVectorArray path;
    StartPathHeader(path, 1, {}, 0);
    path.insert(path.end(), {Start(x, 10), P(x, 30)});
    if (ended) path.push_back({KindPathEnd});
    WriteVectorFile(file, path);
}

// Where each path begins; all of them are complete.
std::string Paths(const std::string& file)
{
    std::string places;
    const auto records = ReadVectorFile(file);
    for (size_t i = 0; i < records.size(); i++) {
        if (records[i].kind == KindBoxMin) {
            const auto length = size_t(WholeOfFloat(records[i].z));
            CHECK(length == 15);
            CHECK(records[i + length - 1].kind == KindPathEnd);
            CheckPoint(records[i + 1], records[i].x, 30);
        }
        if (records[i].kind == KindContour) places += std::to_string(int(records[i].x)) + ' ';
    }
    return places;
}

}  // namespace

TEST_CASE_FIXTURE(TDrawingUser, "tool paths are collected in the order in which they are worked off")
{
    WritePath("WLayer0.TMP", 10, false);
    WritePath("WLayer10.TMP", 20, true);
    WritePath("WLayer15.TMP", 30, true);
    WriteVectorFile("WLayer3.TMP", TVectorArray{Start(1, 1)});
    const struct { int flags; const char* paths; } cases[] = {
        {CollectPathLayers, "30 20 10 "},
        {CollectPathLayers | CollectLayer10Last, "30 10 20 "},
        {CollectPathLayers | CollectUpwards, "10 20 30 "},
        {CollectPathLayers | CollectAppends, "10 20 30 30 20 10 "},
        {CollectReliefPathLayers, ""},
        {CollectPathLayers | CollectChosen, "30 10 "},
    };
    auto correction = GetParam(CorrectionBlock);
    correction.PathLayers[10] = 0;
    PutParam(CorrectionBlock, correction);
    for (const auto& c : cases) {
        CAPTURE(c.flags);
        WriteLayersToVectorFile("A.TMP", c.flags);
        CHECK(ErrorCode == 0);
        CHECK(Paths("A.TMP") == c.paths);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "collected paths go into a layer of the drawing, which keeps its contents if the user wants")
{
    WritePath("WLayer0.TMP", 10, true);
    WriteVectorFile("Layer5.TMP", TVectorArray{Start(70, 1), P(70, 5)});
    CountAllLayers();
    LayerWindowProc = [](int, TLayerFlags&) { CurrentLayer = 5; return true; };
    PutParam(OutputLayersBlock, TLayerFlags{});
    Script::PressKeys("\x1B");
    CopyLayerInto(PathLayers3D);
    CHECK(LayerRecordCounts[5] == 2);
    Script::PressKey(Key::F1);                // replace
    CopyLayerInto(PathLayers3D);
    CHECK(Paths("Layer5.TMP") == "10 ");
    CHECK(LayerRecordCounts[5] == 15);
    CHECK((GetParam(OutputLayersBlock)[5] == IsMilled && GetParam(OutputLayersBlock)[0] == 0));
    CHECK(CurrentLayer == 0);
    CHECK(RestoreUndoSnapshot(false));
    CHECK(Text(ReadVectorFile("Layer5.TMP")) == "11(70 1) 10(70 5)");
    LayerWindowProc = nullptr;
}
