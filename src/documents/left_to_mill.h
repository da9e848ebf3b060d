// What "Mill contour" takes of a whole layer: what isn't finished.
#pragma once
#include "documents/known_contours.h"
#include "services/vector_records.h"

// Of the whole current layer: the texts of parts that are cut out already, else all but what is sunk or raised as it is to be. In a part of another
// layer texts and openings take turns, as each has its own tool. Nothing where all are heads of screws that are sunk: they would go through.
TVectorArray LeftToMill(const TVectorArray& drawn);
TKnownContours ScrewHolesOfPlate();           // a bought one, beside its texts: near its edge, and opposite each other
TKnownContours OpeningsOfPlate();             // these, and what would be an opening beside such texts if the plate were drawn
TVectorArray LinesLeft(const TVectorArray& drawn);         // on parts, and texts of single lines, where all else in the current layer has its path
bool MayBeIsland(const TKnownContour& shape); // in a frame or pocket, or drawn there: it is wider than their holes
TVectorArray WithRaisedOnes(const TVectorArray& some);     // of the current layer, to be raised together, as all around them is cleared
TVectorArray BordersLeft();                   // around letters of the current layer, and openings: they have no path
TVectorArray BordersLeftAlone();              // around letters of other layers, where all else has its path and the part is cut out
bool AreLineDrawing(const TVectorArray& contours);         // borders around letters of any layer, or shapes that lines join
bool AreBorders(const TVectorArray& contours);             // these, and lines along the edge of their part: nobody clears all within them
bool GoRoundOpenings(const TVectorArray& contours);        // milled or drawn in other layers
bool AreMilled(const TVectorArray& contours); // all of them have a path
bool HoldOneMorePart(const TVectorArray& lines);           // of the form of one that is cut out
TVectorArray WithoutMilledContours(const TVectorArray& drawn);             // by other commands: no part is cut once more on its line

