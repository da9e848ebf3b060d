#include "pictures/photo/line_cut.h"

#include <utility>

#include "pictures/photo/photo_page.h"
#include "relief/relief_drawing.h"
#include "services/program_texts.h"
#include "store/clipping.h"
#include "store/curve_points.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"

namespace {

using T = TPhotoCutParams;

// The picture from (0, 0) on, and the lines that it has got so far, at its true place.
struct TSheet {
    float width, height, originX, originY;
    TVectorArray lines = {};

    void add(TVectorArray stroke)
    {
        for (auto& r : stroke) r.kind = &r == &stroke[0] ? KindContour : KindPoint;
        const auto inside = ClipVectors(stroke, {{KindBoxMin, 0, 0}, {KindBoxMax, width, height}}, -originX, -originY);
        Append(lines, inside);
    }
};

// --- waves ---

// What follows its start at (0, 0).
TVectorArray WavePeriod(int shape, float wavelength, float amplitude)
{
    constexpr int arcSteps = 10, quadraticSteps = 20, cubicSteps = 40;
    const auto at = [&](float halfWaves, float y) { return TVectorRecord{KindPoint, halfWaves * wavelength / 2, y}; };
    const float top = amplitude / 2;
    if (shape == WavePointed) return {at(0.5f, top), at(1.5f, -top)};
    if (shape == WaveTrapezoid) return {at(0.35f, top), at(0.65f, top), at(1.35f, -top), at(1.65f, -top)};
    TVectorArray points;
    if (shape == WaveCubic) {
        BezierToPoints(points, TVectorArray{at(0, 0), at(0.95f, 0.8f * amplitude), at(1, -0.8f * amplitude), at(2, 0)}, cubicSteps);
        return points;
    }
    const auto resolution = std::exchange(ArcResolution, arcSteps);
    const float rise = std::min(top, 0.4999f * wavelength / 2);            // an arc is no more than half a circle
    for (const float half : {0.0f, 1.0f}) {
        const float side = 1 - 2 * half;
        const auto from = at(half, 0), to = at(half + 1, 0);
        if (shape == WaveArcs) ArcToPoints(points, from, ArcThrough3Points(from, at(half + 0.5f, side * rise), to));
        else BezierToPoints(points, TVectorArray{from, at(half + 0.5f, side * top), to}, quadraticSteps);
    }
    ArcResolution = resolution;
    return points;
}

TVectorArray BaseWave(const T& params, float amplitude, float left, float right, size_t mostPoints)
{
    constexpr float leastAmplitude = 0.1f;
    if (params.LineShape == LineStraight || params.AmplitudePercent < leastAmplitude) return {{KindPoint, left, 0}, {KindPoint, right, 0}};
    const auto period = WavePeriod(params.LineShape, params.Wavelength, amplitude);
    const size_t count = size_t(std::ceil(std::max(right - left, 0.0f) / params.Wavelength)) * period.size(), stride = count / mostPoints + 1;
    TVectorArray wave{{KindPoint, left, 0}};
    for (size_t i = stride - 1; i < count; i += stride) {
        const auto point = period[i % period.size()];
        wave.push_back({KindPoint, left + float(i / period.size()) * params.Wavelength + point.x, point.y});
    }
    return wave;
}

void AddWaves(TSheet& sheet, const T& params, float degrees, size_t mostPoints)
{
    const TVectorRecord centre{KindPoint, sheet.width / 2, sheet.height / 2};
    const float amplitude = params.Wavelength * params.AmplitudePercent / 100, shift = params.Wavelength * params.ShiftPercent / 50;
    const float span = (sheet.width + sheet.height) * 1.1f + shift;       // covers the picture at any angle
    const auto rows = size_t(std::ceil((span + amplitude) / params.LineSpacing));
    const auto wave = BaseWave(params, amplitude, centre.x - span / 2 + shift, centre.x + span / 2, mostPoints / rows + 1);
    for (size_t row = 0; row < rows; row++) {
        const float y = centre.y - (span + amplitude) / 2 + float(row) * params.LineSpacing;
        auto line = wave;
        for (auto& r : line) r = RotatePointAround({KindPoint, r.x, r.y + y}, centre, Radians(degrees));
        if (params.Meander && row % 2 == 1) std::ranges::reverse(line);
        sheet.add(std::move(line));
    }
}

// --- rings; their places count like the letters of a page, from 0 at the upper left to 8 ---

int RingPointCount(float radius)
{
    constexpr int mostPoints = 1000;
    const int perRadian = radius < 1 ? 2 : radius < 2 ? 4 : radius < 5 ? 10 : radius < 10 ? 20 : radius < 20 ? 40 : 80;
    return std::min(int(std::ceil(2 * Pi * perRadian)), mostPoints);
}

void AddRings(TSheet& sheet, const T& params, int place)
{
    constexpr int quartersOfStart[] = {1, 1, 1, 2, 2, 0, 3, 3, 3};
    const float spacing = std::max(+params.LineSpacing, sheet.width / 4000), beyond = params.CornerDistance / std::sqrt(2.0f);
    const float width = sheet.width + 2 * beyond, height = sheet.height + 2 * beyond;
    const float x = width * float(place % 3) / 2 - beyond, y = height * float(2 - place / 3) / 2 - beyond;
    const bool outside = params.CornerDistance > 0;
    const float first = outside ? params.CornerDistance + spacing : spacing / 2;
    const float limit = outside ? std::hypot(width, height) : std::hypot(sheet.width, sheet.height);
    for (int ring = 0; first + float(ring) * spacing < limit; ring++) {
        const float radius = first + float(ring) * spacing;
        const int count = RingPointCount(radius), turn = params.Meander && ring % 2 == 1 ? -1 : 1;
        TVectorArray circle;
        for (int i = 0; i <= count; i++) {
            const double angle = quartersOfStart[place] * Pi / 2 + turn * 2 * Pi * i / count;
            circle.push_back({KindPoint, float(x + radius * std::cos(angle)), float(y + radius * std::sin(angle))});
        }
        sheet.add(std::move(circle));
    }
}

bool HasRings(const T& params) { return params.LineShape >= FirstRings && params.LineShape <= LastRings; }

// --- the page ---

constexpr struct TShape { int shape, name; const char* icon; } Shapes[] = {
    {WavePointed, 4135, "_LCWSPITZ"}, {WaveTrapezoid, 4136, "_LCWTRAPEZ"}, {WaveArcs, 4137, "_LCWKREISBOG"},
    {WaveQuadratic, 4138, "_LCWSPLINE"}, {WaveCubic, 4139, "_LCWSPLINE"},
    {10, 4140, "_LCKREISLIOB"}, {11, 4141, "_LCKREISMIOB"}, {12, 4142, "_LCKREISREOB"},
    {13, 4143, "_LCKREISLIMI"}, {14, 4144, "_LCKREISMIMI"}, {15, 4145, "_LCKREISREMI"},
    {16, 4146, "_LCKREISLIUN"}, {17, 4147, "_LCKREISMIUN"}, {18, 4148, "_LCKREISREUN"},
};

TPhotoLine ShapeLine(T& params)
{
    constexpr int textShape = 4150, textStraight = 5107;
    const auto* current = std::ranges::find(Shapes, +params.LineShape, &TShape::shape);
    return {GetProgramText(textShape), GetProgramText(current == std::end(Shapes) ? textStraight : current->name),
            HasRings(params) ? "_LCKREISE" : "_LCWELLEN", [&] {
        std::vector<TPopupMenuEntry> entries;
        for (const auto& shape : Shapes) entries.push_back({GetProgramText(shape.name), shape.icon});
        if (const int chosen = ChooseBesidePage(entries, 128); chosen >= 0) params.LineShape = int16_t(Shapes[chosen].shape);
    }};
}

TPhotoLine OnlyIf(bool available, TPhotoLine line)
{
    line.available = available;
    return line;
}

TPhotoPageContents PreviewedPage(T& params, const TReliefHeader& photo)
{
    constexpr int previewColor = 14;
    constexpr size_t previewPoints = 1'000'000;
    ZoomToRelief();
    DrawVectors(LineCutPaths(params, photo, previewPoints), previewColor);

    const bool waves = !HasRings(params);
    auto facts = PhotoFacts(photo, PhotoDepth(photo));
    facts.push_back(PhotoFact(3942, "[mm]", HatchSpacing(ReadToolRecord(params.ToolNumber), params.SpacingPercent, PhotoDepth(photo))));
    return {{
        ToolLine(params),
        ShapeLine(params),
        OnlyIf(waves, AngleLine(params)),
        NumberLine(3945, "[mm]", "_FORMABSTX", params, &T::LineSpacing, {0.1f, 1000, 0.2f}),
        OnlyIf(waves, NumberLine(4151, "[mm]", "_LCWELLENLAENGE", params, &T::Wavelength, {0.1f, 1000, 0.2f})),
        OnlyIf(waves, NumberLine(4152, "[%]", "_LCAMPLITUDE", params, &T::AmplitudePercent, {0, 1000, 10})),
        OnlyIf(waves, NumberLine(4153, "[%]", "_LCXOFFSET", params, &T::ShiftPercent, {0, 100, 5})),
        OnlyIf(!waves, NumberLine(4154, "[mm]", "_LCECKABST", params, &T::CornerDistance, {-9999, 9999, 1})),
        SwitchLine(4155, "AbrRecht", params, &T::Meander),
        SwitchLine(4156, "_KREUZSCHRAFFUR", params, &T::Crossed),
        PassDepthLine(params),
        GreyCurveLine(params),
        InvertLine(params),
    }, facts};
}

}  // namespace

TVectorArray LineCutPaths(const T& params, const TReliefHeader& photo, size_t mostPoints)
{
    constexpr int middle = 4, belowMiddle = 7, lastPlace = 8;
    TSheet sheet{PhotoWidth(photo), PhotoHeight(photo), photo.OriginX, photo.OriginY};
    if (HasRings(params)) {
        const int place = params.LineShape - FirstRings;
        AddRings(sheet, params, place);
        if (params.Crossed) AddRings(sheet, params, place == middle ? belowMiddle : lastPlace - place);
    } else if (params.LineShape >= LineStraight && params.LineShape <= WaveCubic && params.LineSpacing > 0 && params.Wavelength > 0) {
        AddWaves(sheet, params, params.Angle, params.Crossed ? mostPoints / 2 : mostPoints);
        if (params.Crossed) AddWaves(sheet, params, params.Angle + 90, mostPoints / 2);
    }
    return std::move(sheet.lines);
}

bool LineCutCommand()
{
    auto photo = LoadPhoto();
    if (photo.empty()) return false;
    auto params = ReadPhotoParams();
    const TPhotoPage page{.title = GetProgramText(4149), .helpTopic = 1798, .belowTop = 80, .panelWidth = 248};
    const bool started = RunPhotoPage(page, [&] { return PreviewedPage(params, photo.header); });
    RedrawRelief();
    if (!started) return false;
    photo = PhotoAsSet(std::move(photo), params);
    params.Invert = 0;                        // it holds for this run alone
    StorePhotoParams(params);
    const auto tool = ReadToolRecord(params.ToolNumber);
    if (!CheckPhotoTool(tool)) return false;
    const auto draped = DrapeOnPhoto(LineCutPaths(params, photo.header), photo, params.GreyCurve);
    return draped && WritePhotoPaths(tool, CutPhotoInPasses(*draped, photo, params.PassDepth));
}
