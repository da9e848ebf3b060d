// The closed figures of all scales, such as 0 and 8: no openings, but engraved like the ticks beside them. They are known again wherever they
// were moved, turned or scaled to.
#pragma once
#include <vector>

#include "services/vector_records.h"

class TScaleFigures {
public:
    TScaleFigures();
    bool hold(const TVectorArray& contour) const;
    void add(TVectorArray scale);

private:
    using TForm = std::vector<double>;         // how far its points lie from their middle, in shares of the farthest
    static TForm FormOf(const TVectorArray& contour);
    bool isKnown(const TForm& form) const;

    std::vector<TForm> forms;
};
