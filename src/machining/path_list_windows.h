// What the path list editor shows: the paths in the work area, and at the right edge the list with the current path's tool.
#pragma once
#include <span>

#include "tools/path_list.h"
#include "ui/widgets/popup_window.h"

void DrawPath(const TPathList& list, size_t path, bool current);

class TPathListWindows {                      // open for as long as it lives
public:
    TPathListWindows(const TPathList& paths, std::span<const size_t> shownOrder, size_t currentPlace);
    int left() const { return listWindow.X1; }
    int bottom() const { return listWindow.Y2; }

private:
    void DrawTool() const;
    void DrawList() const;
    void DrawLine(size_t place, int y) const;

    const TPathList& list;
    std::span<const size_t> order;
    size_t current;
    TPopupWindowRecord toolWindow, listWindow;
};
