#include "formats/mastercam/point_files.h"

#include "formats/format_text.h"
#include "formats/mastercam/nci_import.h"
#include "formats/pen.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"

namespace {

constexpr std::string_view EndOfFile = "\x1A";

void AddPoint(TPen& pen, TPlanePoint point, double z, double tolerance)
{
    const auto step = point - pen.at();
    if (!pen.isDown()) pen.moveTo(point);
    else if (std::abs(step.x) <= tolerance && std::abs(step.y) <= tolerance) return;
    pen.draw(point, KindLine, z);
}

}  // namespace

TImported ReadDocPoints(std::string_view text, double tolerance)
{
    TPen pen;
    TLineReader lines(text);
    while (auto line = lines.next()) {
        if (line->empty() || *line == EndOfFile) continue;
        const auto numbers = NextNumbers<3>(*line, "0123456789+-.Ee");
        if (!numbers && !pen.isDown()) return {};
        if (!numbers) return {.records = pen.finish(), .fault = FaultAt(MessageUnreadable, lines.number())};
        const auto [x, y, z] = *numbers;
        AddPoint(pen, {x, y}, z, tolerance);
    }
    return {.records = pen.finish()};
}

TImported ReadFiaPoints(std::string_view text, double tolerance)
{
    constexpr std::string_view axes = "XYZ", letters = "XYZM";
    TPen pen;
    TLineReader lines(text);
    double position[3] = {};
    while (auto line = lines.next()) {
        bool moved = false;
        for (TakeUntil(*line, letters); !line->empty(); TakeUntil(*line, letters)) {
            const size_t axis = axes.find(line->front());
            line->remove_prefix(1);
            TakeWhile(*line, " ");
            const auto number = NumberOf(TakeWhile(*line, NumberCharacters));
            if (!number) continue;            // a letter of some word
            if (axis < axes.size()) position[axis] = *number;
            else pen.moveTo(pen.at());
            moved = moved || axis < axes.size();
        }
        if (moved) AddPoint(pen, {position[0], position[1]}, position[2], tolerance);
    }
    return {.records = pen.finish()};
}

void RunMastercamImportMenu()
{
    const struct { const char *text, *extension; TImported (*read)(std::string_view); } formats[] = {
        {"*.NCI (3D)", ".NCI", [](std::string_view text) { return ReadNci(text, NciPaths); }},
        {"*.NCI (2D)", ".NCI", [](std::string_view text) { return ReadNci(text, NciContours); }},
        {"ASCII-Pt. *.DOC", ".DOC", [](std::string_view text) { return ReadDocPoints(text); }},
        {"ASCII-Pt. *.FIA", ".FIA", [](std::string_view text) { return ReadFiaPoints(text); }},
    };
    auto menu = MenuAtCursor("Import Mastercam");
    menu.Chosen = 1;
    for (const auto& format : formats) menu.Entries.push_back({format.text});
    if (const int chosen = ShowPopupMenu(menu); chosen > 0) ImportFile(formats[chosen - 1].extension, 0, formats[chosen - 1].read);
}
