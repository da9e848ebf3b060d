// What a reader passed over although it changes what is drawn or cut, gathered for one box: a line for each kind of
// thing, with the commands or line numbers that it concerns.
#pragma once
#include <string>
#include <string_view>
#include <vector>

enum TImportNotice {                          // those that several formats share
    NoticeElements = 6353, NoticeTexts, NoticeScaling, NoticePlacement, NoticeDashes, NoticeNotMillimetres, NoticeNotInches,
    NoticeCycles, NoticeCompensation, NoticePlane, NoticeSubprograms, NoticeRotaryAxes, NoticeLines, NoticeNumberAsZero,
    NoticeNumberLeftOut, NoticeToolValue, NoticeNoFeed, NoticeArc, NoticeAsMove, NoticeIncremental, NoticeUnknownFunction,
    NoticeMergedLayers = 6382, NoticeTools = 6394, NoticeNamedTools = 6870, NoticeTurnedOver, NoticeOtherAxes = 6876,
};

class TImportNotices {
public:
    void add(int message, std::string_view item = {});     // each once, and no more of them than a line holds
    void add(int message, int line) { add(message, std::to_string(line)); }
    std::string text() const;                              // empty: nothing was passed over

private:
    struct TNotice { int message; std::vector<std::string> items = {}; bool more = false; };
    std::vector<TNotice> notices;
};
