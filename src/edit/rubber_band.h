// Lines that follow the cursor over the drawing, and the inputs that need no more than them.
#pragma once
#include <array>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "services/vector_records.h"

// Shown with exclusive or: taken away, they leave the screen as it was. Call Show on every turn of a loop; it draws only
// what changed, and all of it after a zoom. A start without a line is marked with a plus.
class TRubberBand {
public:
    TRubberBand() = default;
    ~TRubberBand() { Hide(); }
    TRubberBand(const TRubberBand&) = delete;
    bool Show(TVectorArray lines);            // false: nothing new
    void Add(const TVectorRecord& point);     // for a long one that only grows
    void Hide();
private:
    void Flip(size_t first = 0) const;
    bool Wiped() const;
    TVectorArray shown;
    float scale = 0, minX = 0, minY = 0;      // of the view they were drawn in
};

// For a band: a dotted line through points, and one of the markers of DrawPointMarker.
void AddDotted(TVectorArray& band, std::span<const TVectorRecord> points);
void AddMarker(TVectorArray& band, int marker, const TVectorRecord& at);

// What is typed is taken as it stands, a click is caught by guide lines and elements. Nothing: cancelled.
std::optional<TVectorRecord> InputPointWithSnap(std::string_view prompt);
struct TTwoPoints { TVectorRecord start, end; };
std::optional<std::array<TVectorRecord, 4>> InputBezierCurve();            // a start, two control points, the end

constexpr int TextAngleIs = 5657;             // "Wi="
std::string MeasureLineText(const TVectorRecord& from, const TVectorRecord& to, int decimals = 4);      // "dx=3.0000  dy=4.0000  R=5.0000  Wi=53.1301"
