#include "text/signs/serial_run.h"

#include <algorithm>
#include <cmath>

#include "services/number_format.h"
#include "services/number_input.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "text/signs/sign_frames.h"
#include "text/text_layout.h"

namespace {

constexpr size_t LongestLine = 100;

int CellsAlong(double room, double cell) { return cell > 0 ? int(std::clamp((room + 1e-4) / cell, 0.0, 30000.0)) : 0; }
int ColumnsOn(const TSerialSignSettings& s, const TExtentsRecord& plate) { return CellsAlong(plate.max.x - plate.min.x, s.SignWidth + s.GapX); }

float LinePitch(const TTextLineRecord& line) { return line.lineSpacing >= 0 ? line.height * line.lineSpacing / 10 : line.height - line.lineSpacing; }
float TextBlockHeight(const TTextLineRecord& line, size_t count) { return line.height + float(count - 1) * LinePitch(line); }

class TListReader {
public:
    explicit TListReader(std::span<const std::string> lines) : rest(lines) {}
    bool AtEnd() const { return rest.empty(); }
    int TextsLeft() const
    {
        return int(std::ranges::count_if(rest, [](const auto& line) { return line.find_first_not_of(' ') != line.npos && line[0] != '.'; }));
    }

    std::vector<std::string> LinesOfSign(int count)
    {
        std::vector<std::string> lines;
        while (int(lines.size()) < count && !AtEnd()) {
            const auto line = Next();
            if (line.starts_with(".p")) break;
            if (!line.starts_with('.')) lines.push_back(line);
        }
        return lines;
    }

    std::string NextValue()                   // a single dot stands for an empty one
    {
        while (!AtEnd())
            if (const auto line = Next(); !line.starts_with("..")) return line.starts_with('.') ? "" : line;
        return {};
    }

private:
    std::string Next()
    {
        const auto line = rest.front().substr(0, LongestLine);
        rest = rest.subspan(1);
        return line;
    }
    std::span<const std::string> rest;
};

// A number behind the mark sets the count, and its leading zeros stay; a bare mark counts on.
class TNumbering {
public:
    TNumbering(char numberMark, int numberStep) : mark(numberMark), step(numberStep) {}

    void Number(std::string& line, bool countsOn)
    {
        const size_t at = line.find(mark);
        if (at == std::string::npos) return;
        const auto isDigitAt = [&](size_t i) { return i < line.size() && line[i] != mark && IsDigit(line[i]); };
        size_t end = at + 1;
        if ((line[end] == '-' || line[end] == '+') && isDigitAt(end + 1)) end++;       // further on it is a hyphen
        while (isDigitAt(end)) end++;
        const auto run = line.substr(at + 1, end - at - 1);
        const int digits = int(std::ranges::count_if(run, IsDigit));
        if (!run.empty()) {
            const auto typed = TextToInt(run);
            number = typed.error == 0 ? typed.value : 0;
            width = number > 0 ? digits : 1;
        }
        if (run.empty() || countsOn) number += step;
        line.replace(at + 1, run.size(), (number < 0 ? "-" : "") + ZeroPaddedLongText(std::abs(number), std::max(width, digits)));
    }

private:
    static bool IsDigit(char c) { return c >= '0' && c <= '9'; }
    const char mark;
    const int step;
    int64_t number = 0;
    int width = 0;
};

// Only the marks of the template count: a value may be "230 V~" or "5 m³".
std::string FilledTemplate(std::string_view text, const TSerialSignSettings& settings, TListReader& list)
{
    std::string filled;
    for (const char c : text)
        if (c == settings.ListMark) filled += list.NextValue();
        else if (c != settings.NumberMark) filled += c;
    return filled;
}

float FirstLineY(const TTextLineRecord& line, size_t count, const TExtentsRecord& inner)
{
    const float between = TextBlockHeight(line, count) - line.height;
    const int vertical = line.alignment & AlignRow;
    return vertical == AlignTop ? inner.max.y : vertical == AlignMiddle ? (inner.min.y + inner.max.y + between) / 2 : inner.min.y + between;
}

void PlaceLines(TSerialRun& run, const TSerialSignSettings& settings, const TTextStoreHeader& textSettings, std::span<const std::string> texts,
                const TExtentsRecord& sign)
{
    const auto inner = InnerBoxOfSign(settings, sign);
    const float room = inner.max.x - inner.min.x;
    for (size_t i = 0; i < texts.size(); i++) {
        const auto text = TrimTrailingBlanks(texts[i]);               // spreadsheets leave some, which would push a name off the middle
        if (text.empty() && !texts[i].empty()) continue;              // a blank alone only keeps its place free
        auto line = settings.LineTemplate;
        line.text = text;
        line.x = ReferenceX(line, inner.min.x, inner.max.x);
        line.y = FirstLineY(line, texts.size(), inner) - float(i) * LinePitch(line);
        const auto frame = TextLineHasText(line) ? LayoutTextLine(textSettings, line) : TTextFrame{};
        RepairTextLine(line);
        run.lines.push_back({line, frame});
        const float width = std::abs(frame.corners[1].x - frame.corners[0].x);
        if (width <= room + SamePointDistance / 2) continue;
        run.tooWide++;
        run.largestRatio = std::max(run.largestRatio, (width + SamePointDistance) / room);
    }
}

}  // namespace

int SerialSignCapacity(const TSerialSignSettings& s, const TExtentsRecord& plate)
{
    return ColumnsOn(s, plate) * CellsAlong(plate.max.y - plate.min.y, s.SignHeight + s.GapY);
}

std::vector<TExtentsRecord> SerialSignBoxes(const TSerialSignSettings& s, const TExtentsRecord& plate)
{
    std::vector<TExtentsRecord> signs;
    const int columns = ColumnsOn(s, plate), count = std::min<int>(+s.SignCount, SerialSignCapacity(s, plate));
    const float fromEdge = s.FrameKind == FrameOutline ? 0.5f : 0;         // of the gap: the cutter runs around the outer signs, too
    for (int i = 0; i < count; i++) {
        const float row = float(i / columns), pitch = s.SignHeight + s.GapY;
        const float left = plate.min.x + float(i % columns) * (s.SignWidth + s.GapX) + fromEdge * s.GapX;
        const float top = (s.StartCorner == 0 ? plate.max.y - row * pitch : plate.min.y + (row + 1) * pitch) - fromEdge * s.GapY;
        signs.push_back({{KindBoxMin, left, top - s.SignHeight}, {KindBoxMax, left + s.SignWidth, top}});
    }
    return signs;
}

TExtentsRecord InnerBoxOfSign(const TSerialSignSettings& s, const TExtentsRecord& sign)
{
    const float across = s.SignWidth / 100, up = s.SignHeight / 100;
    return {{KindBoxMin, sign.min.x + across * s.InsetLeft, sign.min.y + up * s.InsetBottom},
            {KindBoxMax, sign.max.x - across * s.InsetRight, sign.max.y - up * s.InsetTop}};
}

bool LinesFitSign(const TSerialSignSettings& s)
{
    return s.SignHeight * (1 - (s.InsetBottom + s.InsetTop) / 100) + SamePointDistance >= TextBlockHeight(s.LineTemplate, s.LinesPerSign);
}

TSerialRun LayoutSerialSignsFromList(const TSerialSignSettings& settings, TSerialMode mode, std::span<const std::string> lines, const TExtentsRecord& plate,
                                     TTextStoreHeader textSettings)
{
    ValidateSerialNumberOffset(textSettings);
    TNumbering numbering(settings.NumberMark, textSettings.serialStart);
    TListReader list(lines);
    TSerialRun run;
    std::vector<std::string> slots;
    for (const auto& sign : SerialSignBoxes(settings, plate)) {
        const bool repeats = mode == SignsFromTemplate && !run.signs.empty();
        if (!repeats && list.AtEnd()) break;
        if (!repeats) slots = list.LinesOfSign(settings.LinesPerSign);
        run.storeFull = run.lines.size() + slots.size() > MaxTextLines;
        if (run.storeFull) break;
        for (auto& slot : slots) {
            run.counts |= slot.find(settings.NumberMark) != slot.npos;
            numbering.Number(slot, repeats);
        }
        auto texts = slots;
        for (auto& text : texts) {
            if (mode == SignsFromTemplate) text = FilledTemplate(text, settings, list);
            else std::erase(text, settings.NumberMark);
        }
        PlaceLines(run, settings, textSettings, texts, sign);
        run.signs.push_back(sign);
    }
    run.unused = list.TextsLeft();
    return run;
}
