// A plate full of equal signs whose texts come from a list, worked out without touching the drawing.
// In the list a line that begins with a dot is no text: ".p" ends a sign early, any other is a comment.
#pragma once
#include <span>
#include <string>

#include "store/text_store.h"

#pragma pack(push, 1)
struct TSerialSignSettings {                  // lengths are millimetres, insets percent of the sign
    float SignWidth = 25, SignHeight = 20;
    uint8_t reserved1 = 0;
    float InsetLeft = 10, InsetBottom = 11;
    uint8_t reserved2 = 0;
    float InsetRight = 10, InsetTop = 9;
    int16_t SignCount = 20;
    float GapX = 0, GapY = 0;
    int16_t LinesPerSign = 3;
    int16_t StartCorner = 0;                  // 0 at the top, else at the bottom
    int16_t FrameKind = 0, FrameLayer = 0;    // a TSignFrameKind
    TTextLineRecord LineTemplate{.y = 100, .height = 4, .lineWidth = 0, .alignment = AlignCentre | AlignMiddle};
    char NumberMark = char(179);              // in front of a number that counts on from sign to sign
    char ListMark = '~';                      // in a template: the next value of the list
};
#pragma pack(pop)
static_assert(sizeof(TSerialSignSettings) == 206 && offsetof(TSerialSignSettings, LineTemplate) == 44);

int SerialSignCapacity(const TSerialSignSettings& settings, const TExtentsRecord& plate);
std::vector<TExtentsRecord> SerialSignBoxes(const TSerialSignSettings& settings, const TExtentsRecord& plate);    // as many as are wanted and fit
TExtentsRecord InnerBoxOfSign(const TSerialSignSettings& settings, const TExtentsRecord& sign);
bool LinesFitSign(const TSerialSignSettings& settings);   // in height

enum TSerialMode {
    SignsFromList = 1,                        // each takes the next lines
    SignsFromTemplate = 2,                    // the first lines are those of all, the others fill their marks
};
struct TSerialRun {
    std::vector<TExtentsRecord> signs;
    std::vector<TTextSlot> lines;
    int tooWide = 0;                          // lines
    float largestRatio = 1;                   // of such a line to its room
    bool storeFull = false;                   // more signs were wanted than the texts have room for
    int unused = 0;                           // lines of the list that are on no sign
    bool counts = false;                      // there are running numbers
};
TSerialRun LayoutSerialSignsFromList(const TSerialSignSettings& settings, TSerialMode mode, std::span<const std::string> list, const TExtentsRecord& plate,
                                     TTextStoreHeader textSettings);
