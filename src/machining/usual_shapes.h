// What the shapes in VekAR1.TMP mostly are: from their form, from what is drawn and cut out around them, and from what was made of such shapes.
#pragma once
#include "paths/milling_params.h"
#include "services/vector_records.h"

enum TShapes { Unclear, CutOut, AllCutOut, Raised, Hole, Engraved, Followed };           // the answers to the question what they are to be
TShapes ShapesOf(const TContourMillingParams& params);     // as these settings make them
TShapes UsualShapes();
bool AreDrawnDots(const TVectorArray& contours);      // hour marks, paws and the like
bool HoldHoles(const TVectorArray& contours);         // and slots, of a plate that was bought or sawn
bool HoldWindows(const TVectorArray& contours);       // which may as well be pockets
bool MayBeWindow(const TVectorArray& contours);       // a disc or square alone, which may as well be a logo
bool HaveLayerApart(const TVectorArray& contours);    // from the part that they lie in
bool MayBePockets(const TVectorArray& contours);
bool HoldsTextOrLines();                      // the drawing, or the current layer: then what lies in an engraver's layer may be engraving, too
TShapes PocketsOrOpenings(const TVectorArray& contours);
TShapes ShapesAsCalled(const TVectorArray& contours);      // Hole or Engraved, where their layer is called after what it holds in a part; else Unclear
TVectorArray Outermost(const TVectorArray& contours);
// Slim shapes of several forms, as high as each other and level. The walls of a box are wide all over, or hold more than the two openings of a letter.
bool MayBeWord(const TVectorArray& contours);
// With hardly a cutter's width left beside it: nobody lays a part there. Around letters nobody knows where there is a little more.
bool MayBeBorderOfPlate(const TVectorArray& contours, bool isAroundLetters);
bool MayBeBorderOfName(const TVectorArray& contours);      // in its layer: or the edge of their sign, a little within the plate
// No outline goes round the texts: their plate was bought, and what lies beside them is what it would be in a drawn one.
bool ArePicturesOnPlate(const TVectorArray& contours);
bool LieInDrawnPart(const TVectorArray& contours);    // all of them; what is as large as the plate is a sheet with parts in it
bool AreEngraved(const TVectorArray& contours);       // texts, and what may be a picture in a part that isn't cut out yet
// In this drawing, of what is still there, maybe elsewhere: the user has said what he wants. Pictures say nothing of what is usually a hole.
bool WereMade(TShapes shapes, TShapes usual = Unclear);
bool WereField(const TVectorArray& contours);         // with a border around it: it stays one
