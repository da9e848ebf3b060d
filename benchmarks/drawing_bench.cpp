// A drawing of a million records: 10,000 contours of 100 points.
#include <benchmark/benchmark.h>

#include <cmath>
#include <filesystem>

#include "documents/drawing_file.h"
#include "edit/element_frame.h"
#include "platform/script.h"
#include "platform/window.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

TVectorArray MakeDrawing()
{
    TVectorArray records;
    for (int row = 0; row < 100; row++)
        for (int column = 0; column < 100; column++)
            for (int i = 0; i < 100; i++) {
                const double angle = i * 2 * Pi / 99;
                records.push_back({uint8_t(i ? KindPoint : KindContour), float(column * 10 + 5 + 4 * std::cos(angle)),
                                   float(row * 10 + 5 + 4 * std::sin(angle)), 0});
            }
    return records;
}

void Prepare()
{
    int argc = 0;
    StartWindow(argc, nullptr, "");
    OpenParameterStore();
    WorkLeft = 0, WorkTop = 0, WorkRight = 1000, WorkBottom = 700;
    PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, 1000, 1000}};
    CurrentLayer = 0;
    ClearSelection();
    FreeUndoStores();
    WriteVectorFile("Layer0.TMP", MakeDrawing());
    CountAllLayers();
    RedrawToExtents("", PlateExtents, ModeDrawing);
}

void Redraw(benchmark::State& state)
{
    Prepare();
    for (auto _ : state) RedrawInMode(ModeDrawing);
}

void SameLinesOnTheCanvas(benchmark::State& state)           // the yardstick of Redraw
{
    Prepare();
    std::vector<std::vector<TPixel>> contours;
    for (const auto& r : MakeDrawing()) {
        if (r.kind == KindContour) contours.emplace_back();
        contours.back().push_back(WorldToScreen(r.x, r.y));
    }
    for (auto _ : state)
        for (const auto& contour : contours) DrawingTarget().Polyline(contour);
}

void PickElement(benchmark::State& state)
{
    Prepare();
    for (auto _ : state) {
        TakeElementFromFile("Layer0.TMP", {0, 505, 501}, TakeBySegment | TakeCuts);
        state.PauseTiming();
        ReturnSelectionToLayer();
        state.ResumeTiming();
    }
}

void ClickOnElement(benchmark::State& state)                  // all that a click does: undo step, search, picture, files
{
    Script::Start();
    Prepare();
    for (auto _ : state) {
        Script::Click(WorldToScreenX(505), WorldToScreenY(501));
        SelectVectorsCommand("Layer0.TMP", 0);
        if (!SelectionActive) return state.SkipWithError("nothing there");
    }
}

void EditContour(benchmark::State& state)                     // from the last click to the new picture
{
    Prepare();
    for (auto _ : state) {
        TLayerEdit edit;
        edit.Begin();
        auto contour = edit.Take({KindPoint, 505, 501, 0}, TakeBySegment);
        if (!contour) return state.SkipWithError("nothing there");
        Reverse(*contour);
        edit.Put(*contour, {*contour});
        edit.Store();
    }
}

void CopyLayer(benchmark::State& state)                       // the yardstick of UndoOneContour
{
    Prepare();
    for (auto _ : state) CopyFileBytes("Layer0.TMP", "Copy.TMP");
}

void UndoOneContour(benchmark::State& state)
{
    Prepare();
    for (auto _ : state) {
        state.PauseTiming();
        TakeUndoSnapshot();
        AppendVectorFile("Layer0.TMP", TVectorArray{{KindContour, 1, 1, 0}, {KindPoint, 9, 9, 0}});
        state.ResumeTiming();
        RestoreUndoSnapshot(false);
    }
}

void TakeSnapshotOfLayer(benchmark::State& state)
{
    Prepare();
    for (auto _ : state) TakeUndoSnapshot();
}

// A drawing as one file. The yardsticks copy that file; a saved drawing is on the disk before the old one goes.
void PrepareFile()
{
    Prepare();
    ResetTextStore();
    WriteSldFile("Bench.SLD");
}

void SaveDrawingFile(benchmark::State& state)
{
    PrepareFile();
    for (auto _ : state) WriteSldFile("Bench.SLD");
}

void OpenDrawingFile(benchmark::State& state)
{
    PrepareFile();
    for (auto _ : state) ReadSldFile("Bench.SLD", false);
}

void CopyDrawingFile(benchmark::State& state)
{
    PrepareFile();
    for (auto _ : state) CopyContents("Bench.SLD", "Copy.SLD");
}

void CopyDrawingFileUnflushed(benchmark::State& state)
{
    PrepareFile();
    for (auto _ : state) std::filesystem::copy_file("Bench.SLD", "Copy.SLD", std::filesystem::copy_options::overwrite_existing);
}

}  // namespace

BENCHMARK(SaveDrawingFile)->Unit(benchmark::kMillisecond);
BENCHMARK(OpenDrawingFile)->Unit(benchmark::kMillisecond);
BENCHMARK(CopyDrawingFile)->Unit(benchmark::kMillisecond);
BENCHMARK(CopyDrawingFileUnflushed)->Unit(benchmark::kMillisecond);
BENCHMARK(Redraw)->Unit(benchmark::kMillisecond);
BENCHMARK(SameLinesOnTheCanvas)->Unit(benchmark::kMillisecond);
BENCHMARK(PickElement)->Unit(benchmark::kMillisecond);
BENCHMARK(ClickOnElement)->Unit(benchmark::kMillisecond);
BENCHMARK(EditContour)->Unit(benchmark::kMillisecond);
BENCHMARK(CopyLayer)->Unit(benchmark::kMillisecond);
BENCHMARK(UndoOneContour)->Unit(benchmark::kMillisecond);
BENCHMARK(TakeSnapshotOfLayer)->Unit(benchmark::kMillisecond);
