#include "paths/contours.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/undo.h"

std::vector<TVectorArray> SplitContours(const TVectorArray& records, bool withFeeds)
{
    std::vector<TVectorArray> contours;
    for (const auto& r : records) {
        const bool starts = r.kind == KindContour || r.kind == KindContour28 || r.kind == KindPenUp || StartsGroupShape(r);
        const bool goesOn = r.kind == KindPoint || r.kind == KindLine || (withFeeds && IsToolRecord(r) && !contours.empty());
        if (!starts && !goesOn) continue;
        if (starts || contours.empty()) contours.emplace_back();
        contours.back().push_back(r);
        if (contours.back().size() == 1 && r.kind != KindContour && !StartsGroupShape(r)) contours.back()[0] = {KindContour, r.x, r.y, 0};
    }
    return contours;
}

TVectorArray JoinContours(const std::vector<TVectorArray>& contours)
{
    TVectorArray records;
    for (const auto& contour : contours) Append(records, contour);
    return records;
}

TVectorRecord StartAsPoint(const TVectorArray& contour)
{
    const auto& start = contour[0];
    if (contour.size() < 2 || contour[1].kind != KindLine) return {KindPoint, start.x, start.y, 0};
    return {KindLine, start.x, start.y, contour[1].z};
}

bool CanClose(const TVectorArray& contour)
{
    return std::ranges::any_of(contour, [&](const auto& r) { return !SamePoint(r, contour.front()) && !SamePoint(r, contour.back()); });
}

bool StartsFlat(const TVectorArray& contour)
{
    return contour.size() > 2 && contour[1].kind == KindPoint && contour[2].kind == KindLine && SamePoint(contour[0], contour[1]);
}

std::optional<TRound> RoundOf(const TVectorArray& contour)
{
    constexpr size_t fewestLines = 3;
    std::optional<TRound> round;
    std::map<std::pair<float, float>, size_t> visits;
    for (size_t i = fewestLines; i < contour.size(); i++) {
        const auto& before = contour[i - fewestLines];
        if (!IsToolRecord(before)) visits[{+before.x, +before.y}] = i - fewestLines;
        if (IsToolRecord(contour[i])) continue;
        if (const auto visit = visits.find({+contour[i].x, +contour[i].y}); visit != visits.end()) round = TRound{visit->second, i};
    }
    return round;
}

TVectorArray StartingAt(const TVectorArray& contour, size_t point)
{
    if (point == 0 || point + 1 >= contour.size()) return contour;
    TVectorArray turned{contour.begin() + point, contour.end()};    // the last point is the old start
    turned.insert(turned.end(), contour.begin() + 1, contour.begin() + point + 1);
    turned.front() = {contour[0].kind, turned[0].x, turned[0].y, contour[0].z};
    return turned;
}

TRun RunAlong(const TVectorArray& contour, double length)
{
    TRun run{{contour[0]}, {0}};
    for (size_t i = 1; i < contour.size() && run.lengths.back() < length; i++) {
        if (IsToolRecord(contour[i])) continue;            // a new feed on the way
        const auto from = run.points.back(), to = contour[i];
        const double step = PointDistance(from, to), left = length - run.lengths.back();
        const float share = step > left ? float(left / step) : 1;
        run.points.push_back({to.kind, std::lerp(from.x, to.x, share), std::lerp(from.y, to.y, share), std::lerp(from.z, to.z, share)});
        run.lengths.push_back(run.lengths.back() + std::min(step, left));
    }
    return run;
}

TRun ThereAndBack(const TVectorArray& contour, double length)
{
    auto run = RunAlong(contour, length);
    const double whole = 2 * run.lengths.back();
    for (size_t i = run.points.size() - 1; i-- > 0;) {
        run.points.push_back(run.points[i]);
        run.lengths.push_back(whole - run.lengths[i]);
    }
    return run;
}

bool MayBecomeContours(std::string_view file)
{
    if (!FileHasPathRecords(file)) return true;
    ErrorBoxText(TextLines({1632, MessageImpossible}));
    return false;
}

std::string ContoursToEdit()
{
    const auto file = EditSourceFileName();
    if (file.empty()) return {};
    return ConfirmVectorFileEdit(file, EditAsksPaths | EditAsksLines | EditClearsMarkers) && MayBecomeContours(file) ? file : "";
}

bool BeginContourEdit(std::string_view file)
{
    auto records = ReadVectors(file);
    if (!records) return false;
    TakeUndoSnapshot();
    ClearContourStartMarkers(*records);
    if (WriteVectorFile(file, *records)) return true;
    ErrorBox(MessageShortWrite);
    return false;
}
