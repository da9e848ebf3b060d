// What a machining command takes of the drawing: its contours, in VekAR1.TMP, without those that other commands mill.
#pragma once
#include <string>

#include "documents/known_contours.h"
#include "paths/milling_params.h"
#include "services/tool_record.h"
#include "services/vector_records.h"

// The selection, or without one the current layer with its texts. False: there is nothing, or the user said no. The flags are TEditFlags.
bool TakeContoursToMachine(int editFlags);
// For commands that mill areas: outlines in pieces become whole, single lines are refused, open contours asked about. Texts of such lines stay out
// where the layer holds more: they are engraved as drawn, and no cutter goes round their O. False without a word where areLines gets true: nothing but
// such texts, the border around them, and lines on parts is left there.
bool TakeAreasToMachine(int editFlags, bool* areLines = nullptr);
bool TextsStayOut();                          // such texts, of the current job
bool TakeContoursToFill(int editFlags);       // the same, but of texts within drawn outlines these alone: the plate around them stays, and is cut out later
bool StandInOutlines();                       // those texts,
void TakeOutlinesToo();                       // and what is filled is the ground around them
bool TakeAllAsLayer();                        // whoever has selected all of it means the layer: what is finished stays. False: a full disk

TVectorArray ContoursToMachine();             // those of VekAR1.TMP; the shapes of a group are contours of their own
bool SelectionIsOneClosedContour();
std::string JobTitle(int text);               // of the dialog that follows: "Mill contour - Layer 0: 3 texts", with the hint at the help key

bool TakeToMill(const TVectorArray& left);    // alone, of a layer. False: it is nothing, and the user was told
bool LeaveFinishedOut(const TKnownContours& finished);     // they have got their paths with their parts. False: that is all
// Whoever cuts a name plate out doesn't mean its letters, nor the border around them: within drawn outlines both are left to be engraved. Texts
// alone can be cut out, too.
void LeaveTextsOut(const TContourMillingParams& params, bool withDrawnOnes = true);
bool TakeOpeningsAlone();                     // of a part in another layer: letters and pictograms beside them are engraved later. True: there were some
TVectorArray WithoutBorders(const TVectorArray& drawn);    // around letters
void LeaveBordersOut(const TToolRecord& tool); // around letters that it fits into: their ground stays
void TakeTextsAlone();                        // and pictures in their border, without the outlines around them, which are cut out later
