#include "reliefobjects/kinds/relief_insert.h"

#include <algorithm>
#include <cmath>

#include "edit/point_input.h"
#include "relief/dialog/point_markers.h"
#include "relief/panel_labels.h"
#include "relief/picture_to_relief.h"
#include "relief/relief_info.h"
#include "reliefobjects/kernels/relief_placement.h"
#include "reliefobjects/object_dialog.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_list.h"
#include "reliefobjects/object_rows.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/forms/file_dialog.h"
#include "ui/main_window.h"
#include "ui/widgets/status_line.h"
#include "vectorops/profiles/project_profiles.h"

namespace {

constexpr float LeastScale = 0.01f, InRadians = float(Degree);
constexpr int TextAdjustHeight = 4458, TextZReference = 6001, ColorOfCorner = ColorRed, ColorOfLevels = 13;

enum TPlacementInput { MoveAnywhere, MoveInX, MoveInY, Resize, Distort };
enum TZReference { AtLowest = 1, AtZero, AtHighest };

void ScaleBy(TReliefPlacement& p, float x, float y, float z)
{
    p.scaleX = std::max(p.scaleX * std::abs(x), LeastScale);
    p.scaleY = std::max(p.scaleY * std::abs(y), LeastScale);
    p.scaleZ = std::max(p.scaleZ * std::abs(z), LeastScale);
}

// What a click makes of a placement, or so many typed numbers: those count as a way when moving along one axis, and as
// percent when distorting.
TReliefPlacement Applied(TReliefPlacement p, const TReliefSize& size, TPlacementInput input, const TVectorRecord& point, int typed)
{
    const auto corner = RotatePointAround(point, {KindPoint, p.x, p.y, 0}, -p.angle);
    const float toCornerX = std::abs(corner.x - p.x) / (size.x * p.scaleX), toCornerY = std::abs(corner.y - p.y) / (size.y * p.scaleY);
    const float evenly = std::max(std::min(toCornerX, toCornerY), LeastScale / std::min(p.scaleX, p.scaleY));
    switch (input) {
    case MoveAnywhere:
        if (typed == 1) break;
        p.x = point.x;
        p.y = point.y;
        break;
    case MoveInX: p.x = typed > 0 ? p.x + point.x : point.x; break;
    case MoveInY: p.y = typed > 0 ? p.y + (typed == 1 ? point.x : point.y) : point.y; break;
    case Resize:
        if (typed == 0 || typed == 2) ScaleBy(p, evenly, evenly, evenly);
        break;
    case Distort:
        if (typed == 0) ScaleBy(p, toCornerX, toCornerY, 1);
        if (typed >= 2) ScaleBy(p, point.x / 100, point.y / 100, typed > 2 ? point.z / 100 : 1);
        break;
    }
    return p;
}

// The dialog has each scale twice. A percentage that was changed wins over the size.
float ScaleOfDialog(float before, float percent, float bySize) { return std::abs(percent / 100 - before) < 0.0015f ? bySize : percent / 100; }

void EditPlacementParameters(TReliefPlacement& p, const TReliefSize& size, std::string_view title)
{
    struct T { float x, y, z, percentX, percentY, percentZ, sizeX, sizeY, sizeZ, degrees; };
    T values{p.x, p.y, p.z,
             p.scaleX * 100, p.scaleY * 100, p.scaleZ * 100,
             size.x * p.scaleX, size.y * p.scaleY, size.z * p.scaleZ,
             p.angle / InRadians};
    const auto place = Row::Number(-10000, 10000), percent = Row::Number(1, 10000), length = Row::Number(0.01f, 10000);
    const bool accepted = EditSettings(values, title, {
        {2103, &T::x, place}, {2104, &T::y, place}, {2105, &T::z, place},
        {2106, &T::percentX, percent}, {2107, &T::percentY, percent}, {2108, &T::percentZ, percent},
        {1464, &T::sizeX, length}, {1465, &T::sizeY, length}, {1466, &T::sizeZ, length},
        {2109, &T::degrees, Row::Number(-360, 360)},
    }, {.Dimmed = false});
    if (!accepted) return;
    p = {values.x, values.y, values.z,
         ScaleOfDialog(p.scaleX, values.percentX, values.sizeX / size.x),
         ScaleOfDialog(p.scaleY, values.percentY, values.sizeY / size.y),
         ScaleOfDialog(p.scaleZ, values.percentZ, values.sizeZ / size.z),
         values.degrees * InRadians};
}

struct TReliefInsertObject : TReliefObject {
    TReliefInsertObject() : TReliefObject(ObjectReliefInsert) {}

    std::string file;
    TReliefPlacement placement;
    int mirror = 0;

    // In the dialog alone:
    TReliefGrid placed;
    TVectorArray levels;
    int zReference = AtZero;

    void Values(TPropertyValues& line) override
    {
        auto& p = placement;
        float degrees = p.angle / InRadians;
        line.File(file);
        for (float* value : {&p.x, &p.y, &p.z, &p.scaleX, &p.scaleY, &p.scaleZ, &degrees}) line.Number(*value);
        line.Byte(combineMode, ByteOr4);
        line.Byte(mirror, {.highest = 7});
        if (line.Reading()) p.angle = degrees * InRadians;
        for (float* scale : {&p.scaleX, &p.scaleY, &p.scaleZ}) *scale = std::max(std::abs(*scale), 0.001f);
    }

    bool Load()
    {
        placed = LoadPlacedRelief(ObjectFile(file), mirror);
        if (placed.empty()) InfoBox(FileMissingText(file));
        else levels = BuildReliefContourPreview(placed);
        return !placed.empty();
    }

    bool ChooseFile()
    {
        file = ChooseReliefFile();
        return !file.empty() && Load();
    }

    bool Begin() override { return file.empty() ? ChooseFile() : Load(); }
    bool Reopen() override { return Load() || ChooseFile(); }

    TVectorArray LevelsAt(const TReliefPlacement& where) const
    {
        auto lines = levels;
        for (auto& point : lines) point = PlacedPoint(where, point);
        return lines;
    }

    void Place(TPlacementInput kindOfInput, int prompt)
    {
        const auto size = PlacedReliefSize(placed);
        const auto from = "APosX=" + RealToText(0, 3, placement.x) + " Y=" + RealToText(0, 3, placement.y);
        TPointInput input(GetProgramText(prompt));
        input.fewestNumbers = 1, input.mostNumbers = 3;
        while (input.Waits()) {
            const auto trial = Applied(placement, size, kindOfInput, input.Cursor(), 0);
            auto lines = LevelsAt(trial);
            std::ranges::copy(BuildPlacementOutline(placed, trial), std::back_inserter(lines));
            input.Show(std::move(lines), kindOfInput == MoveAnywhere ? from : "");
        }
        if (!input.Given()) return;
        const auto typed = input.Typed();
        const auto point = typed.Count > 0 ? TVectorRecord{KindPoint, typed.Points[0].x, typed.Points[0].y, typed.Points[1].x} : input.Pointed();
        placement = Applied(placement, size, kindOfInput, point, typed.Count);
    }

    void Turn()
    {
        float degrees = placement.angle / InRadians;
        AskLiveValue(GetProgramText(1000), degrees, {-360, 360, 2}, [&] {
            placement.angle = degrees * InRadians;
            contours = BuildPlacementOutline(placed, placement);
        });
    }

    void Mirror()
    {
        const int axis = ChooseFromPanel(GetProgramText(1007), 0, {
            {PlacedMirroredX, 785, "1_VTRSPIEGELNX32"}, {PlacedMirroredY, 786, "1_VTRSPIEGELNY32"}, {PlacedInverted, 1210, "1_VTRSPIEGELNZ32"},
        }).value_or(0);
        mirror ^= axis;
        if (axis != 0) Load();
    }

    static std::vector<TRowChoice> ZReferences()
    {
        return {{AtLowest, "Z-Min", "1_VTRRELZMIN32"}, {AtZero, "Z = 0", "1_VTRRELZNUL32"}, {AtHighest, "Z-Max", "1_VTRRELZMAX32"}};
    }

    void ChooseZReference()
    {
        const auto chosen = ChooseFromPanel("Relief - Z", zReference, ZReferences());
        if (!chosen) return;
        zReference = *chosen;
        if (!AskYesNo(GetProgramText(TextAdjustHeight))) return;
        const auto scaled = [&](int raw) { return HeightOfRaw(placed.header, raw) * placement.scaleZ; };
        const float lowest = scaled(placed.header.RawMin), highest = scaled(placed.header.RawMax);
        const float lowestLiesAt = zReference == AtLowest ? 0 : zReference == AtZero ? lowest : highest - lowest;
        placement.z = lowestLiesAt - lowest;
    }

    void EditParameters()
    {
        OpenReliefInfoWindow(placed.header);
        EditPlacementParameters(placement, PlacedReliefSize(placed), FileBaseName(file));
        CloseReliefInfoWindow();
    }

    TObjectRows Rows() override
    {
        contours = BuildPlacementOutline(placed, placement);
        const auto reference = ZReferences()[zReference - 1];
        return {
            ObjectRow::Action(1965, "1_VTRPEINXY32", [this] { Place(MoveAnywhere, 1960); }),
            ObjectRow::Value(728, RealToText(0, 3, placement.x), "1_VERSCHIEBENX32", [this] { Place(MoveInX, 80); }),
            ObjectRow::Value(729, RealToText(0, 3, placement.y), "1_VERSCHIEBENY32", [this] { Place(MoveInY, 81); }),
            ObjectRow::Action(1966, "1_GROESSE32", [this] { Place(Resize, 1962); }),
            ObjectRow::Action(1967, "1_VERZERREN32", [this] { Place(Distort, 1961); }),
            ObjectRow::Value(1968, RealToText(0, 3, placement.angle / InRadians), "1_VTRDREHEN32", [this] { Turn(); }),
            ObjectRow::Action(1970, "1_VTRSPIEGELNX32", [this] { Mirror(); }),
            ObjectRow::Value(TextZReference, reference.name.str(), reference.icon, [this] { ChooseZReference(); }),
            ObjectRow::BaseHeight(placement.z),
            ObjectRow::Action(2102, "1_VTRPARAMETER32", [this] { EditParameters(); }),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const auto relief = LoadPlacedRelief(ObjectFile(file), mirror);
        return relief.empty() ? Refuse(FileMissingText(file)) : PlaceReliefIntoGrid(grid, relief, placement);
    }

    bool AskForMissingFile() override
    {
        if (!ObjectFile(file).empty()) return false;
        PrintStatusLine(-1, GetProgramText(697) + ' ' + file + ' ' + GetProgramText(1809));
        SignalBeep();
        const auto chosen = ChooseReliefFile();
        if (!chosen.empty()) file = chosen;
        return !chosen.empty();
    }

    void Moved(const TPlaneMap& map) override
    {
        const auto along = map.landed(placement.angle), up = map.landed(placement.angle + Pi / 2);
        TVectorRecord corner{KindPoint, placement.x, placement.y, 0};
        map.apply(corner);
        if (map.mirrors()) {                  // its lower side is the upper one now, and the corner above takes over
            mirror ^= PlacedMirroredY;
            const auto way = [corner](const TVectorRecord& r, const TVectorRecord& axis) { return (r.x - corner.x) * axis.x + (r.y - corner.y) * axis.y; };
            corner = *std::ranges::max_element(contours, {}, [&](const TVectorRecord& r) { return way(r, up) - std::abs(way(r, along)); });
        }
        placement.x = corner.x, placement.y = corner.y;
        if (map.onlyMoves()) return;
        placement.scaleX *= std::hypot(along.x, along.y);
        placement.scaleY *= std::hypot(up.x, up.y);
        placement.angle = std::atan2(along.y, along.x);
    }

    bool HasPreview() const override { return false; }

    void DrawMarks() const override
    {
        DrawVectors(LevelsAt(placement), ColorOfLevels);
        DrawNumberedMarker({KindPoint, placement.x, placement.y, 0}, ColorOfCorner, 0, placement.z);
    }

    bool HasBox() const override { return true; }
    void DrawBox(const TScreenRegion& box) override
    {
        DrawWindowBoxGradient(box.x1, box.y1, box.x2, box.y2, FileBaseName(file));
        const auto size = PlacedReliefSize(placed);
        DrawGridPicture(placed, {true, box.x1 + 4, box.y1 + 28, box.x2 - 4, box.y2 - 21});
        SetPenColor(ColorBlack);
        DrawTextRightAligned(box.x2 - 6, box.y2 - 16, RealToText(0, 3, size.x) + "mm x " + RealToText(0, 3, size.y) + "mm");
    }

    TObjectSummary Summary() override { return {FileBaseName(file)}; }
};

std::string ChoosePictureFile()
{
    constexpr int pictureFiles = 15;
    const auto file = RunFileDialog(GetParam(PictureFolderBlock), "", pictureFiles, OpenExisting);
    if (!file.empty()) PutParam(PictureFolderBlock, TText<255>(ExtractFileFolder(file)));
    return file;
}

bool FitPictureRelief(std::string_view file)  // 100 mm on its longer side, 1 mm high
{
    auto header = ReadReliefHeader(file);
    const auto size = PlacedReliefSize({header, {}});
    const float percent = 100 * 100 / std::max(size.x, size.y);
    ScaleReliefHeader(header, ScaleByPercent, {percent, percent, 100 / size.z});
    return WriteReliefHeaderTo(file, header);
}

}  // namespace

std::unique_ptr<TReliefObject> NewReliefInsertObject() { return std::make_unique<TReliefInsertObject>(); }

bool InsertPictureRelief()
{
    const auto picture = RequireRelief() ? ChoosePictureFile() : "";
    if (picture.empty()) return false;
    TReliefInsertObject object;
    const auto file = object.file = FreeProjectName("PixRel", ".HRL");
    const bool stored = PictureToRelief(picture, file) && FitPictureRelief(file) && CreateReliefObject(object);
    if (!stored) DeleteFileIfThere(file);
    return stored;
}
