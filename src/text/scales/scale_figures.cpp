#include "text/scales/scale_figures.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "paths/contours.h"
#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "store/elements.h"
#include "store/plane_geometry.h"

static constexpr std::string_view FiguresFile = "HS09.TMP";           // one of each form

TScaleFigures::TScaleFigures()
{
    if (!FileThere(FiguresFile)) return;
    for (const auto& figure : SplitContours(ReadVectorFile(FiguresFile))) forms.push_back(FormOf(figure));
}

TScaleFigures::TForm TScaleFigures::FormOf(const TVectorArray& contour)
{
    if (contour.size() < 4 || !RoundOf(contour)) return {};          // a 6 of single lines begins beside its round
    double x = 0, y = 0, length = 0;
    for (size_t i = 1; i < contour.size(); i++) {          // the middle of its lines: a point may be there twice
        const auto &from = contour[i - 1], &to = contour[i];
        const double line = PointDistance(from, to);
        x += line * (double(from.x) + to.x) / 2, y += line * (double(from.y) + to.y) / 2, length += line;
    }
    if (length == 0) return {};
    x /= length, y /= length;
    TForm form;
    for (size_t i = 1; i < contour.size(); i++) form.push_back(std::hypot(contour[i].x - x, contour[i].y - y));
    std::ranges::sort(form);
    const bool isPlain = form.front() > 0.99 * form.back();           // a circle or a rectangle: then the size tells
    for (const double farthest = form.back(); auto& distance : form) distance /= isPlain ? 1 : farthest;
    return form;
}

bool TScaleFigures::isKnown(const TForm& form) const
{
    constexpr double slack = 0.002;
    const auto isSame = [](double a, double b) { return std::abs(a - b) < slack; };
    return std::ranges::any_of(forms, [&](const TForm& figure) { return std::ranges::equal(figure, form, isSame); });
}

bool TScaleFigures::hold(const TVectorArray& contour) const
{
    const auto form = FormOf(contour);
    return !form.empty() && isKnown(form);
}

void TScaleFigures::add(TVectorArray scale)
{
    TVectorArray figures;
    PenUpPointsToStarts(scale);
    for (const auto& contour : SplitContours(scale)) {
        const auto form = FormOf(contour);
        if (form.empty() || isKnown(form)) continue;
        forms.push_back(form);
        figures.insert(figures.end(), contour.begin(), contour.end());
    }
    if (!figures.empty()) AppendVectorFile(FiguresFile, figures);
}
