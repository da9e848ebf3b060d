// What tests of readers ask about the records that came.
#pragma once
#include <algorithm>

#include "formats/format_text.h"
#include "formats/imported.h"
#include "formats/pen.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/vectors.h"

inline TVectorArray Drawn(TVectorArray records)            // without markers and headers
{
    std::erase_if(records, [](const TVectorRecord& r) { return r.kind != KindPenUp && (r.kind < KindPoint || r.kind > KindLine); });
    return records;
}

inline long ContourCount(const TVectorArray& records) { return std::ranges::count(records, KindContour, [](const TVectorRecord& r) { return r.kind; }); }

// "0 0 to 10 5", to a tenth: arcs are made of lines.
inline std::string BoxText(const TVectorArray& records)
{
    const auto box = VectorArrayExtents(Drawn(records));
    return ShortNumbers({box.min.x, box.min.y}, " ", 1) + " to " + ShortNumbers({box.max.x, box.max.y}, " ", 1);
}

// Where a run of lines starts, what it covers and where it ends: "0 0, 0 -5 to 10 0, 10 0".
inline std::string Course(const TVectorArray& records)
{
    const auto drawn = Drawn(records);
    if (drawn.empty()) return "nothing";
    return ShortNumbers({drawn.front().x, drawn.front().y}, " ") + ", " + BoxText(drawn) + ", " + ShortNumbers({drawn.back().x, drawn.back().y}, " ");
}

inline std::string Lines(std::string_view joined, std::string_view lineEnd = "\r\n")       // "|" ends a line
{
    std::string text;
    for (const char c : joined) text += c == '|' ? lineEnd : std::string_view(&c, 1);
    return text.append(lineEnd);
}

inline std::string Joined(std::string_view text)           // the way back
{
    std::string joined;
    for (size_t end = 0; (end = text.find("\r\n")) != std::string_view::npos; text.remove_prefix(end + 2)) joined.append(text.substr(0, end)).append("|");
    return text.empty() && !joined.empty() ? joined.substr(0, joined.size() - 1) : joined.append(text);
}

inline TVectorArray Square(float side = 10) { return Rectangle(0, 0, side, side); }

inline TVectorArray Circle(float x, float y, float radius)
{
    TVectorArray points{Start(x + radius, y)};
    for (int i = 1; i <= 180; i++) points.push_back(RecordAt(TPlanePoint{x, y} + Polar(radius, 2 * i * Degree)));
    return points;
}

inline TVectorArray ToolPath(const TToolRecord& tool, const TVectorArray& points)
{
    TPen pen;
    pen.startPath(tool, 0);
    for (const auto& r : points) {
        if (r.kind == KindContour) pen.moveTo(PlaceOf(r));
        else pen.draw(PlaceOf(r), r.kind, r.z);
    }
    return pen.finish();
}

// A path for writers: 2 mm deep from a flying height of 5, with tool 3.
inline TVectorArray SampleToolPath(const TVectorArray& points, int station = 3)
{
    return ToolPath({.FrText = "Graver", .FEt = 2, .Off = 5, .FrS = 0.1f, .FWi = 15, .SnR = 3,
                     .VXY = 1.2f, .EVZ = 0.3f, .Spd = 30000, .WSt = uint16_t(station), .ToolColor = 2}, points);
}

// The warning has this notice as one of its lines, with exactly these items.
inline bool Tells(const TImported& imported, int notice, const std::string& items = "")
{
    return ("\r\n" + imported.warning).find("\r\n" + GetProgramText(notice) + (items.empty() ? "" : " ") + items + "\r\n") != std::string::npos;
}

inline TVectorRecord Marker(int layer) { return {KindLayer, float(layer), 0, 0}; }
inline TVectorRecord ArcRecord(float radius, double start, double sweep) { return {KindArc, radius, float(start * Degree), float(sweep * Degree)}; }

inline std::string Between(const std::string& text, std::string_view before, std::string_view behind)
{
    const size_t start = text.find(before) + before.size();
    return text.substr(start, text.rfind(behind) - start);
}

template <class... T>
std::string BytesOf(const T&... values)
{
    std::string bytes;
    (bytes.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
    return bytes;
}
