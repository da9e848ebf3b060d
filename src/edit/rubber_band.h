// Lines that follow the cursor over the drawing, and the inputs that need no more than them.
#pragma once
#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "shell/services/vector_records.h"

// Shown with exclusive or: taken away, they leave the screen as it was. A start without a line is marked with a plus.
class TRubberBand {
public:
    TRubberBand() = default;
    ~TRubberBand() { Hide(); }
    TRubberBand(const TRubberBand&) = delete;
    void Show(TVectorArray lines);            // in place of those before
    void Hide();
private:
    void Flip();
    TVectorArray shown;
    TVectorRecord view;                       // under which they were drawn
};

// What is typed is taken as it stands, a click is caught by guide lines and elements. Nothing: cancelled.
std::optional<TVectorRecord> InputPointWithSnap(std::string_view prompt);
struct TTwoPoints { TVectorRecord start, end; };
std::optional<TTwoPoints> InputLineTwoPoints();
std::optional<std::array<TVectorRecord, 4>> InputBezierCurve();            // a start of kind 16, two control points, the end

std::string MeasureLineText(const TVectorRecord& from, const TVectorRecord& to);      // "dx=3.0000  dy=4.0000  R=5.0000  Wi=53.1301"
