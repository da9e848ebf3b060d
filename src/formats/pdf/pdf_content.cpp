#include "formats/pdf/pdf_content.h"

#include <algorithm>

#include "formats/format_text.h"
#include "formats/page_paths.h"
#include "formats/reading_progress.h"
#include "store/extents.h"

namespace {

enum TClosing { StaysOpen, ClosesLastContour, ClosesAllContours };
struct TPainting { std::string_view name; TClosing closing; };
constexpr TPainting Paintings[] = {
    {"S", StaysOpen}, {"s", ClosesLastContour},
    {"B", ClosesAllContours}, {"B*", ClosesAllContours}, {"b", ClosesAllContours}, {"b*", ClosesAllContours},
    {"f", ClosesAllContours}, {"f*", ClosesAllContours}, {"F", ClosesAllContours},
};

bool ShowsText(std::string_view name) { return name == "Tj" || name == "TJ" || name == "'" || name == "\""; }
bool ShowsPicture(std::string_view name) { return name == "Do" || name == "BI" || name == "sh"; }      // the last fills with a gradient

bool RunOperator(TPagePaths& paths, std::string_view name, std::span<const double> operands)
{
    const auto* painting = std::ranges::find(Paintings, name, &TPainting::name);
    if (painting != std::end(Paintings)) {
        if (painting->closing == ClosesLastContour) paths.run("h", {});
        if (painting->closing == ClosesAllContours) paths.closeAll(name[0] == 'B' || name[0] == 'b');
        paths.keep();
    }
    if (name == "n") paths.discard();
    return paths.run(name, operands) && !paths.isFull();
}

TVectorRecord2D Corner(uint8_t kind, double x, double y) { return {kind, float(x * MillimetresPerPoint), float(y * MillimetresPerPoint)}; }

void LogSize(std::string& log, const std::string& what, const TExtentsRecord& box)
{
    AddLine(log, what + " width: " + FixedNumber(box.max.x - box.min.x, 3) + "mm");
    AddLine(log, what + " height: " + FixedNumber(box.max.y - box.min.y, 3) + "mm");
}

}  // namespace

TPdfPage ReadPdfPage(const TPdfFile& file, int number, int curveSteps)
{
    const auto box = file.PageBox(number);
    TPdfPage page{.paper = {Corner(KindBoxMin, box.left, box.bottom), Corner(KindBoxMax, box.right, box.top)}};
    TPagePaths paths(curveSteps);
    size_t step = 0;
    bool stopped = false, hasText = false, hasPicture = false;
    const bool whole = file.ReadPage(number, [&](std::string_view name, std::span<const double> operands) {
        hasText = hasText || ShowsText(name);
        hasPicture = hasPicture || ShowsPicture(name);
        stopped = !ReadingGoesOn(step++);
        return !stopped && RunOperator(paths, name, operands);
    });
    if (hasText || hasPicture)
        page.missing = std::string(!hasPicture ? "Texts" : hasText ? "Texts and pictures" : "Pictures") + " are not imported!";
    if (!whole && !stopped) page.imported = Refused(paths.isFull() ? MessageTooMuchData : MessageUnreadable);
    else page.imported = {.records = paths.pen().finish(), .remark = page.missing};
    return page;
}

std::string PdfLogText(const TPdfFile& file, const TPdfPage& page, int curveSteps)
{
    const auto& records = page.imported.records;
    std::string log;
    AddLine(log, "pdf version: PDF-" + file.Version());
    LogSize(log, "pdf", page.paper);
    for (const std::string key : {"Author", "Creator", "Producer", "Subject", "Title", "Company"})
        if (const auto value = file.Information(key); !value.empty()) AddLine(log, key + ": " + TextFromUtf8(value));
    if (!page.missing.empty()) AddLine(log, page.missing);
    for (const auto& trouble : {page.imported.problem, page.imported.fault})
        if (!trouble.empty()) AddLine(log, trouble);
    AddLine(log, "Number of vectors: " + std::to_string(records.size()));
    AddLine(log, "Spline resolution: " + std::to_string(curveSteps));
    if (!records.empty()) LogSize(log, "data", VectorArrayExtents(records));
    return log;
}
