#include "fonts/editor/path_font.h"

#include <algorithm>

#include "fonts/editor/glyph_view.h"
#include "fonts/font_list.h"
#include "fonts/glyph_interpreter.h"
#include "fonts/glyph_shapes.h"
#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "paths/offset_clearing.h"
#include "paths/offset_engine.h"
#include "paths/offset_extraction.h"
#include "paths/orientation.h"
#include "paths/path_check.h"
#include "paths/path_sorting.h"
#include "services/error_reporter.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "store/contour_preparation.h"
#include "store/frame_and_tracks.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/tool_dialog.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/widgets/live_form.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr float Smallest = 0.01f, Largest = 10;

// --- one glyph -----------------------------------------------------------------------------------

float RoundingDegrees(const TPathFontSettings& settings) { return settings.RoundCorners ? 20 : 150; }

TVectorArray MiddleLines(const TVectorArray& contours, const TPathFontSettings& settings)
{
    const TOffsetSettings inside{.side = OffsetLeft, .limit = settings.CutRadius, .roundingAngle = Radians(RoundingDegrees(settings))};
    const auto offsets = PrepareOffsets(contours, inside);
    auto lines = offsets ? OffsetLimits(*offsets) : TVectorArray{};
    for (auto& r : lines) r.z = 0;
    return SortedPaths(lines, contours, {.tolerance = 2 * settings.TipRadius});
}

// On either side the paths lie inside; it decides which way round they run.
TVectorArray ClearingPaths(const TVectorArray& contours, const TPathFontSettings& settings)
{
    auto params = GetParam(CorrectionBlock);
    params.RoundingAngle = params.OutlineAngle = RoundingDegrees(settings);
    const TClearing clearing{.pitch = settings.TipRadius, .withRemainder = settings.PathKind == PathsWithoutRemainder};
    const auto turned = params.Side == OffsetLeft ? contours : ReversedContours(contours);
    const auto [outline, paths] = OutlineClearing(turned, settings.CutRadius, clearing, params);
    return SortedPaths(paths, outline, {.tolerance = 2 * settings.TipRadius});
}

// --- the dialog ----------------------------------------------------------------------------------

TLiveField FromToolField(std::function<void(const TToolRecord&)> take)
{
    constexpr int fromTool = 5760;
    return Live::Picked(fromTool, "...", [take] {
        int chosen = CurrentLayer;
        if (!SelectToolFromLibrary(chosen, ToolCount - 1, ToolPagePlain)) return;
        if (const auto tool = ReadToolRecord(chosen); tool.FEt > 0 && (tool.FrS > 0 || tool.FWi > 0)) take(tool);
    });
}

TLiveField NameField(std::string& name)
{
    return {GetProgramText(2249), name, [&name](const TFieldPlace& place, bool& changed) {
        changed = true;
        return EditTextField(place.Column, place.Row, std::min(place.Width, LongestFontName), FieldText, name);
    }};
}

bool DeriveFontDialog(TPathFontSettings& s, std::string& name)
{
    constexpr int messageSameFonts = 391;
    const auto fields = [&] {
        return std::vector{
            Live::Shown(2248, SplitFileName(FontEditor.font).base),
            NameField(name),
            Live::Number(2251, s.CutRadius, Smallest, Largest, [&](float value) { s.CutRadius = value; }).InNewGroup(),
            FromToolField([&](const TToolRecord& tool) { s.CutRadius = std::clamp(CuttingRadius(tool), Smallest, Largest); }),
            Live::Number(2252, s.TipRadius, 0, Largest, [&](float value) { s.TipRadius = value; }),
            FromToolField([&](const TToolRecord& tool) { s.TipRadius = std::clamp(+tool.FrS, 0.0f, Largest); }),
            Live::Choice(2253, {1728, 1727}, s.RoundCorners != 0, [&](int chosen) { s.RoundCorners = uint8_t(chosen); }).InNewGroup(),
            Live::Choice(2254, {1546, 1548, 4511}, std::clamp(s.PathKind - 'C', 0, 2), [&](int chosen) { s.PathKind = char('C' + chosen); })
                .Dimmed(s.TipRadius < Smallest),
            Live::Choice(2255, {2241, 1667}, s.ShowsTrack != 0, [&](int chosen) { s.ShowsTrack = uint8_t(chosen); }).InNewGroup(),
            Live::Choice(2256, {269, 2242, 2243}, std::min(+s.Pacing, 2), [&](int chosen) { s.Pacing = uint8_t(chosen); }),
        };
    };
    const auto isAnotherFont = [&] {
        const bool same = UpperCaseGerman(FontFileName(name)) == UpperCaseGerman(FontEditor.font);
        if (same) ErrorBox(messageSameFonts);
        return !same;
    };
    return RunLiveForm({.Title = GetProgramText(2246), .Fields = fields, .First = 2, .MayAccept = isAnotherFont});
}

// --- the font ------------------------------------------------------------------------------------

struct TDerivedFont {
    int derived = 0, errors = 0;
    std::string leftAsTheyWere;               // after errors, and where the cutter is too wide
    bool stopped = false;
};

void ShowPaths(const TVectorArray& paths, const TPathFontSettings& settings)
{
    constexpr int pathColor = ColorRed, trackColor = 14, second = 1000;
    if (settings.ShowsTrack) DrawToolTrack(paths, trackColor, true, settings.TipRadius);
    DrawVectors(paths, pathColor);
    if (settings.Pacing == 1) Delay(second);
    if (settings.Pacing != 2) return;
    PrintStatusLine(-1, GetProgramText(2263));
    WaitMouseRelease();
    while (!KeyWaiting() && PollMouse() == MouseNone && UiInterrupt != InterruptLeaves) {}     // the key stays in the queue: Esc ends all
}

TDerivedFont DeriveGlyphs(const TPathFontSettings& settings)
{
    constexpr int mostErrors = 30;
    TDerivedFont font;
    for (int character = FirstGlyph; character <= LastGlyph && !font.stopped; character++) {
        if (!GlyphDefined(character)) continue;
        EditCharacter(character);
        const auto lines = LinesOfGlyph(FontEditor.glyph);
        if (ClassifyContours(lines).closed.empty()) continue;
        const auto paths = DeriveGlyphPaths(lines, settings);
        const auto glyph = GlyphOfLines(paths);
        if (ErrorCode > ErrorAborted) font.leftAsTheyWere += char(character);
        if (ErrorCode > ErrorAborted && ErrorCode != ErrorNoData) font.errors++;
        if (ErrorCode <= 0) {
            SetGlyph(character, glyph, GlyphWidth(character));
            font.derived++;
            ShowPaths(paths, settings);
        }
        font.stopped = ErrorCode == ErrorAborted || EscPressed() || font.errors > mostErrors;
    }
    ErrorCode = 0;
    return font;
}

void Report(const TDerivedFont& font)
{
    constexpr size_t mostNamed = 30;
    const std::string_view left = font.leftAsTheyWere;
    std::string text = std::to_string(font.derived) + ' ' + GetProgramText(2257) + "\r\n" + GetProgramText(left.empty() ? 2258 : 2259);
    for (const char character : left.substr(0, mostNamed)) text += std::string(" ") + character;
    if (left.size() > mostNamed) text += " ..";
    InfoBox(text + "\r\n" + (font.stopped ? GetProgramText(2260) : TextLines({2261, 2262})));
}

}  // namespace

TVectorArray DeriveGlyphPaths(const TVectorArray& lines, const TPathFontSettings& settings)
{
    ErrorCode = 0;
    const auto [closed, open] = ClassifyContours(lines);
    const bool clears = settings.PathKind != PathsThroughMiddle && settings.TipRadius >= Smallest;
    const int thinning = -GetParam(CorrectionBlock).Preparation;
    const auto contours = OrientedContours(PrepareContours(closed, {.tolerance = 0.001f, .scaleMode = thinning, .sizeFactor = settings.CutRadius}));
    auto paths = (clears ? ClearingPaths : MiddleLines)(contours, settings);
    if (ErrorCode <= 0 && paths.empty()) ErrorCode = ErrorNoData;
    if (ErrorCode > 0) return {};
    for (auto& r : paths) r.z = 0;
    Append(paths, open);
    return paths;
}

std::string PathFontName(std::string_view source)
{
    auto name = SplitFileName(source).base;
    return name.replace(0, 1, name.starts_with('K') || name.starts_with('k') ? "Z" : "K");
}

void DeriveToolPathFont()
{
    if (!LoadEditedFont()) return;
    auto settings = GetParam(PathFontBlock);
    auto name = PathFontName(FontEditor.font);
    if (!DeriveFontDialog(settings, name)) return;
    const auto target = AskFontTargetName(name);
    if (target.empty() || !LoadEditedFont()) return;
    if (settings.TipRadius < Smallest) settings.PathKind = PathsThroughMiddle;
    PutParam(PathFontBlock, settings);

    const auto font = DeriveGlyphs(settings);
    FontEditor.font = target;
    FontHeader.title = SplitFileName(target).base + "  " + FontHeader.title.str();      // to be told from its original
    if (!SaveEditedFont()) return;
    ShowFontOverview();
    Report(font);
    AskRebuildFontList();
}
