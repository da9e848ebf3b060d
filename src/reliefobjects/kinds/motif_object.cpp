#include "reliefobjects/kinds/motif_object.h"

#include <utility>

#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/kernels/line_patterns.h"
#include "reliefobjects/kernels/relief_placement.h"
#include "reliefobjects/object_list.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "ui/progress.h"
#include "vectorops/profiles/section_profiles.h"

namespace {

constexpr int TextRelief = 697, TextChooseShape = 3458, TextNext = 3459, TextPrevious = 3460, TextPattern = 3461, TextMode = 3462;
constexpr int TextShape = 3463, TextChooseRelief = 3464, TextTooMany = 4850;

bool NeedsProfile(TMotifFamily family) { return family != NoMotif && family != SpecialMotif && family != ReliefMotif; }

// The sample has profiles of its own, which show the shape whatever the user's are.
TReliefGrid SampleOf(const TMotif& motif)
{
    constexpr int cells = 101;
    constexpr float half = 1.6f, spacing = 2 * half / (cells - 1);
    auto grid = AllocReliefGrid(InitReliefHeader({.rows = cells, .columns = cells, .spacingX = spacing, .spacingY = spacing, .zFactor = 0.001f,
                                                  .originX = -half, .originY = -half}), 0);
    const float ridge = motif.family == KnobMotif ? 0.8f : 0.14f;
    const auto profile = motif.family == ElementMotif ? BuildShapeProfileTable(ShapeRisingArc, 1, 0) : BuildShapeProfileTable(ShapeFallingArc, ridge, 0);
    if (motif.family == LinesMotif) {
        const auto lines = BuildLinePattern(motif.shape, {{KindBoxMin, -half, -half}, {KindBoxMax, half, half}}, {half / 2, half / 2}, ridge);
        SweepPolylines(grid, {.profile = profile, .valley = false}, *lines);
    } else {
        const TMotifPlace centre[] = {{}};
        StampMotifs(grid, {.motif = motif, .size = motif.family == SymbolMotif ? 1 : 1.4f, .profile = profile}, centre);
    }
    ClearProgressBox();
    return grid;
}

void DrawTitledPicture(const TScreenRegion& box, const std::string& title, TReliefGrid grid)
{
    DrawWindowBoxGradient(box.x1, box.y1, box.x2, box.y2, title);
    UpdateGridRange(grid);
    DrawGridPicture(grid, {true, box.x1 + 4, box.y1 + 28, box.x2 - 4, box.y2 - 4});
}

}  // namespace

void HoldWithin(float& value, TValueRange range) { value = std::clamp(value, range.min, range.max); }

void ScaleValues(TPropertyValues& line, TMotifScale& scale)
{
    for (float* factor : {&scale.x, &scale.y, &scale.z}) {
        line.Number(*factor, 1);
        HoldWithin(*factor, MotifScaleRange);
    }
}

std::string& TMotifObject::MotifFile()
{
    const auto family = Motif().family;
    if (family == ReliefMotif) return reliefFile;
    if (family == ElementMotif) return mirrorProfile;
    if (NeedsProfile(family)) return lineProfile;
    noFile.clear();
    return noFile;
}

TObjectRow TMotifObject::ModeRow()
{
    return ObjectRow::Value(TextMode, GetProgramText(pattern == ReliefPattern ? TextRelief : TextPattern), "Relief", [this] {
        if (pattern == ReliefPattern) pattern = lastShape;
        else lastShape = std::exchange(pattern, ReliefPattern);
    });
}

TObjectRow TMotifObject::MotifRow()
{
    if (pattern == ReliefPattern) return ObjectRow::ReliefFile(reliefFile);
    return ObjectRow::Value(TextShape, '#' + IntToText(pattern), "Parameter", [this] { ChooseShape(); });
}

TObjectRow TMotifObject::ProfileRow()
{
    const auto family = Motif().family;
    return ObjectRow::Profile(MotifFile(), family == ElementMotif ? ProfileMirror : ProfileLine).onlyIf(NeedsProfile(family));
}

void TMotifObject::ChooseShape()
{
    const int before = pattern, last = PatternCount();
    const bool taken = RunRowsUntilAccepted(TextChooseShape, [&]() -> TObjectRows {
        pattern = std::clamp(pattern, 1, last);
        DrawShapePicture();
        return {
            ObjectRow::Action(TextNext, "_PLUSNAECHSTE", [this] { pattern++; }),
            ObjectRow::Action(TextPrevious, "_MINUSLETZTE", [this] { pattern--; }),
            ObjectRow::Whole(TextShape, "Parameter", pattern, 1, last),
        };
    });
    if (!taken) pattern = before;
}

void TMotifObject::DrawShapePicture() const { DrawTitledPicture(shownIn, GetProgramText(TextShape) + " #" + IntToText(pattern), SampleOf(Motif())); }

void TMotifObject::DrawBox(const TScreenRegion& box)
{
    shownIn = box;
    const auto file = ObjectFile(MotifFile());
    if (NeedsProfile(Motif().family)) ShowProfilePreview(file, box);
    else if (pattern != ReliefPattern) DrawShapePicture();
    else if (file.empty()) DrawWindowBoxGradient(box.x1, box.y1, box.x2, box.y2, GetProgramText(TextRelief));
    else DrawTitledPicture(box, FileBaseName(file), LoadPlacedRelief(file));
}

bool TMotifObject::Follows(const TPlaneMap& map) const
{
    constexpr int visible = 50;               // thousandths
    if (map.onlyMoves()) return true;
    if (pattern == ReliefPattern || !TurnsByRightAngles(map)) return false;
    const auto sample = SampleOf(Motif());
    const int middle = sample.rows() / 2;
    int other = 0;
    for (int y = -middle; y <= middle; y++)
        for (int x = -middle; x <= middle; x++) {
            const int landedX = int(map.xx * x + map.xy * y), landedY = int(map.yx * x + map.yy * y);
            other += std::abs(sample.at(middle + y, middle + x) - sample.at(middle + landedY, middle + landedX)) > visible;
        }
    return other * 20 < int(sample.cells.size());          // edges are a cell wider on one side
}

bool TMotifObject::Check()
{
    if (pattern != ReliefPattern || !ObjectFile(reliefFile).empty()) return true;
    InfoBox(GetProgramText(TextChooseRelief));
    return false;
}

std::optional<TStamp> TMotifObject::LoadStamp()
{
    TStamp stamp{.motif = Motif(), .baseHeight = baseHeight};
    if (NeedsProfile(stamp.motif.family)) {
        const auto profile = Profile(MotifFile());
        if (!profile) return {};
        stamp.profile = *profile;
    }
    if (pattern != ReliefPattern) return stamp;
    stamp.relief = LoadPlacedRelief(ObjectFile(reliefFile));
    if (!stamp.relief.empty()) return stamp;
    Refuse(reliefFile.empty() ? GetProgramText(TextChooseRelief) : FileMissingText(reliefFile));
    return {};
}

bool TMotifObject::RefuseTooMany() { return Refuse(GetProgramText(TextTooMany)); }

TObjectSummary TMotifObject::Summary() { return {(pattern == ReliefPattern ? "" : '#' + IntToText(pattern) + ' ') + FileBaseName(MotifFile())}; }
