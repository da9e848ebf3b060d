#include "reliefmachining/exchange/grid_subdivision.h"

#include "services/program_texts.h"
#include "ui/progress.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/status_line.h"

namespace {

class TSubdivision {
public:
    explicit TSubdivision(const TSubdivisionRule& how) : rule(how) {}
    std::vector<TGridRectangle> rectangles;

    void divide(const TGridRectangle& whole)
    {
        if (whole.width() <= 0 || whole.height() <= 0 || take(whole)) return;
        const int column = whole.left + (whole.width() + 1) / 2, row = whole.top + (whole.height() + 1) / 2;
        const TGridRectangle top{whole.left, whole.top, whole.right, row}, bottom{whole.left, row, whole.right, whole.bottom};
        const TGridRectangle left{whole.left, whole.top, column, whole.bottom}, right{column, whole.top, whole.right, whole.bottom};
        const TGridRectangle topLeft{whole.left, whole.top, column, row}, topRight{column, whole.top, whole.right, row};
        const TGridRectangle bottomLeft{whole.left, row, column, whole.bottom}, bottomRight{column, row, whole.right, whole.bottom};
        const bool wide = whole.width() > std::max(rule.smallest, 2), high = whole.height() > std::max(rule.smallest, 2);

        if (wide != high) divideEach({wide ? left : top, wide ? right : bottom});
        else if (take(top)) takeOrDivide(bottom, {bottomLeft, bottomRight});
        else if (take(left)) takeOrDivide(right, {topRight, bottomRight});
        else if (take(bottom)) divideEach({topLeft, topRight});
        else if (take(right)) divideEach({topLeft, bottomLeft});
        else divideEach({topLeft, topRight, bottomLeft, bottomRight});
    }

private:
    const TSubdivisionRule& rule;

    bool take(const TGridRectangle& part)
    {
        const bool taken = part.width() > 0 && part.height() > 0 && (std::max(part.width(), part.height()) <= rule.smallest || rule.fits(part));
        if (taken) rectangles.push_back(part);
        return taken;
    }
    void divideEach(std::initializer_list<TGridRectangle> parts)
    {
        for (const auto& part : parts) divide(part);
    }
    void takeOrDivide(const TGridRectangle& half, std::initializer_list<TGridRectangle> quarters)
    {
        if (!take(half)) divideEach(quarters);
    }
};

}  // namespace

std::string FaceCountText(size_t count)
{
    constexpr int textFaces = 6705;
    return std::to_string(count) + ' ' + GetProgramText(textFaces);
}

std::optional<std::vector<TGridRectangle>> SubdivideGrid(const TReliefGrid& grid, const TSubdivisionRule& rule)
{
    const int blockWidth = rule.blockWidth, blockHeight = rule.blockHeight;
    TSubdivision division(rule);
    ProgressStartIfOn(grid.rows());
    for (int top = 0; top < grid.rows(); top += blockHeight) {
        for (int left = 0; left < grid.columns(); left += blockWidth) {
            division.divide({left, top, std::min(left + blockWidth, grid.columns() - 1), std::min(top + blockHeight, grid.rows() - 1)});
            PrintStatusLine(-1, FaceCountText(division.rectangles.size() * size_t(rule.facesOfRectangle)));
            if (EscPressed()) return std::nullopt;
        }
        ProgressUpdate(top + blockHeight);
    }
    return std::move(division.rectangles);
}
