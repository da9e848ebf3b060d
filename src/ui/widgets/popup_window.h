// Boxes drawn straight onto the program's one window. What lies below is kept and comes back on closing, so
// windows close in the reverse order of opening. One that goes out of scope closes itself.
// A box that must survive a repaint of the work area is opened with the call-back that draws it again.
#pragma once
#include <functional>
#include <memory>
#include <string_view>

#include "platform/canvas.h"
#include "services/vector_records.h"
#include "ui/screen_regions.h"

constexpr TColor AccentColor = RgbColor(0, 95, 184);           // what is selected, under white text
constexpr int NoRepaintSlot = 255;

struct TPopupWindowRecord {
    int X1 = 0, X2 = 0, Y1 = 0, Y2 = 0;        // set these; opening pulls them onto the screen
    int Rows = 0;                              // height to keep, in text rows of 16 pixels; 0 takes that of the box
    bool CellAligned = false;                  // dragging moves it by whole characters of 8 x 16
    int ClientX = 0, ClientY = 0;              // set on opening: below the title and inside the margins
    std::unique_ptr<TCanvas> Background;        // what lies below, while open
    int RepaintSlot = NoRepaintSlot;

    TPopupWindowRecord() = default;
    TPopupWindowRecord(int x1, int x2, int y1, int y2, int rows = 0, bool cellAligned = false)
        : X1(x1), X2(x2), Y1(y1), Y2(y2), Rows(rows), CellAligned(cellAligned) {}
    TPopupWindowRecord(const TPopupWindowRecord&) = delete;
    TPopupWindowRecord& operator=(const TPopupWindowRecord&) = delete;
    ~TPopupWindowRecord();
};

using TRepaintCallback = std::function<void()>;

void OpenPopupWindow(TPopupWindowRecord& window);
void OpenPopupWindowSlot(TRepaintCallback repaint, TPopupWindowRecord& window);
void ClosePopupWindow(TPopupWindowRecord& window);             // closing twice is harmless
void ClosePopupWindowSlot(TPopupWindowRecord& window);         // the same, and gives the repaint slot back
bool DragPopupWindow(TPopupWindowRecord& window);              // for a loop that sees the left button; true when it moved

void RegisterPopupWindow(TRepaintCallback repaint, TPopupWindowRecord& window);
void RegisterRepaintSlot(TRepaintCallback repaint, TPopupWindowRecord& window);    // with all 16 taken, ErrorCode is 1
void FreeRepaintSlot(TPopupWindowRecord& window);
void RepaintPopupWindows();                                    // after the work area was drawn again
void SavePopupBackground(TPopupWindowRecord& window);
void RestorePopupBackground(TPopupWindowRecord& window);       // and forgets it

void OpenSidePanelWindow(TPopupWindowRecord& window, std::string_view title);
void DrawPopupFrame(const TPopupWindowRecord& window, std::string_view title);
int RowsForHeight(int height);

// --- frames, boxes and bars; all corners belong to them ---
void DrawSunkenFrame(int x1, int y1, int x2, int y2);
void DrawRaisedFrame(int x1, int y1, int x2, int y2);
void DrawInsetFrame(int x1, int y1, int x2, int y2);
void DrawInsetPanel(int x1, int y1, int x2, int y2);
void DrawSunkenBox(int x1, int y1, int x2, int y2, int margin = 0);
void DrawCellFieldBox(int column, int row, int width);         // in characters of 8 x 16
void DrawInputField(int x1, int y1, int x2, int y2);
void DrawInputFieldRGB(int x1, int y1, int x2, int y2, TColor color);
void DrawEngravedHLine(int x1, int y, int x2);
void DrawEngravedVLine(int x, int y1, int y2);
void DrawWarmGradient(int x1, int y1, int x2, int y2);
void DrawGradientBar(int x1, int y1, int x2, int y2);          // fades towards x2, which may lie on the left
void DrawShadedGradient(int x1, int y1, int x2, int y2, float span, float strength);

enum TCaptionKind { CaptionStandard = 1, CaptionQuiet, CaptionWarm, CaptionDisabled, CaptionGrey };
void DrawCaptionBar(int x1, int y1, int x2, int y2, int kind, std::string_view title);
void DrawCaptionBarWarm(int x1, int y1, int x2, int y2, std::string_view title);

// The background of a window box. A title that begins with "|" gets the quiet caption.
enum TWindowBoxKind {
    BoxWindow, BoxHighlight, BoxGradient, BoxGradientFromRight, BoxLightGrey, BoxGreyPanel, BoxWindow2,
    BoxShaded, BoxShadedFromRight, BoxDeep, BoxDeepFromRight, BoxSoft, BoxSoftFromRight, BoxList = 19, BoxMarker = 20,
};
void DrawWindowBox(int x1, int y1, int x2, int y2, std::string_view title, int kind);
void DrawWindowBoxStd(int x1, int y1, int x2, int y2, std::string_view title);
void DrawWindowBoxGradient(int x1, int y1, int x2, int y2, std::string_view title);

// --- a small drawing view inside a box ---
struct TViewState {                            // what a borrowed view gives back
    float ScaleX = 1, ScaleY = 1, ViewMinX = 0, ViewMinY = 0, ViewMaxX = 0, ViewMaxY = 0, WorldPenX = 0, WorldPenY = 0;
    int ScreenMaxX = 0, ScreenMaxY = 0, TopBarHeight = 0;
    TScreenRegion WorkAreaRegion;
    TExtentsRecord LastZoomExtents;
};
struct TViewWindowRecord {
    TPopupWindowRecord Window;
    TViewState Outside;
};
TViewState SaveViewState();
void RestoreViewState(const TViewState& state);
void OpenViewWindow(TViewWindowRecord& view, int x1, int y1, int x2, int y2, const TExtentsRecord& extents);
void CloseViewWindow(TViewWindowRecord& view);

// --- cursor and pictures ---
void SetArrowCursor();
void SetMenuCursor();

// For as long as a dialog runs: an arrow as cursor and, if wanted, the screen behind it dimmed. Afterwards the
// turns of the wheel that it didn't use are forgotten. Declare it before the dialog's window.
class TModalScreen {
public:
    explicit TModalScreen(bool dimmed = true);
    ~TModalScreen();
    TModalScreen(const TModalScreen&) = delete;
private:
    bool dimmed;
    uint8_t cursorBefore;
};

TPixel ScreenCentreCell();                      // the screen's middle, pulled onto the grid of characters

// The picture that explains something: an 8-bit ".hpx" file as it is, any other name a named picture (ui/icons.h)
// in that size. Extensions of named pictures don't count, nor do the archives they once came from.
void DrawDialogPicture(std::string_view picture, int x, int y, int width, int height);
