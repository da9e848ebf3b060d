// A short list of choices in a box of its own: fill the record, show it, look at what was chosen.
//
//     TPopupMenuRecord menu{.Title = GetProgramText(812), .Entries = {{"Kreis", "KREIS"}, {"Rechteck", "RECHTECK"}}};
//     switch (ShowPopupMenu(menu)) { ... }
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "services/screen_region.h"

constexpr std::string_view MenuSeparator = "\x01";
enum TEntryState {                             // text colour in bits 0 to 3, background in bits 4 to 11
    EntryBlack = 1, EntryBlue = 2, EntryGrey = 3,
    EntryRed = 20,
    EntryChosen = 33,                          // what is in force, or apart from the others
    EntryOfStep = 65, EntryBesideSteps = 66, EntryOfOtherStep = 67,       // of an assistant
    EntryMarked = 129,
    MenuUnavailable = 0x1003,                  // or'ed to a state: grey, and no click or key chooses it
};

struct TPopupMenuEntry {
    std::string Text;                          // what follows a ":" stands at the right edge
    std::string Icon = {};                     // a name that begins with "1" means 32 x 32 pixels, named by the rest
    int State = EntryBlack;                    // a TEntryState
    char HotKey = ' ';                         // a letter of the text, underlined there: typing it chooses the entry
};

struct TPopupMenuRecord {
    int X = 0, Y = 0;                          // kept when the user drags the menu, so it opens there again
    std::string Title = {};                    // empty: no caption, no close button
    std::vector<TPopupMenuEntry> Entries = {};
    int Chosen = -1;                           // 1 for the first entry, 0 for none; the others are below
    int Marked = 0;                            // lit while the pointer is on none: Enter and Space take it
    bool CloseOnArrows = false;
    bool Draggable = true;
    int FrameKind = 8;                         // of DrawWindowBox
    std::string PictureName = {};              // in a column at the left, with the hints below it
    int PictureWidth = 0, PictureHeight = 0;
    std::vector<std::string> HintLines = {};
    int IconSize = 16;
    bool DimBackground = true;
};

enum TMenuOutcome { MenuNone = 0, MenuLeftByArrow = -1, MenuInterrupted = -2, MenuClickedOutside = -3 };
enum TMenuCloseMode { MenuClosesOnChoice = 0, MenuClosesOnAnyClick = 1, MenuClosesOnInterrupt = -1, MenuEndsOnInterrupt = -2, MenuReportsClickOutside = -3 };

struct TShownMenuEntry {
    std::string text;
    TScreenRegion region;
};
extern std::vector<TShownMenuEntry> ShownMenuEntries;          // of the menu or choice box that is open

int ShowPopupMenu(TPopupMenuRecord& menu);     // returns Chosen
int ShowPopupMenuEx(TPopupMenuRecord& menu, int lineHeight, int closeMode, int fontKind, int minimumWidth);
void SetPopupStates(TPopupMenuRecord& menu, int state);

void UnderlineHotKey(int x, int y, std::string_view text, char hotKey, int (*widthOf)(std::string_view));     // x is where the text begins
