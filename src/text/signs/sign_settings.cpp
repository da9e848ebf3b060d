#include "text/signs/sign_settings.h"

#include <algorithm>

#include "services/parameter_store.h"

constinit TSignLayoutTables SignLayoutTables;

TSignLayout CurrentSignLayout()
{
    TSignLayout layout{GetParam(SignLayoutBlock), SignLayoutTables};
    layout.LineCount = std::clamp(+layout.LineCount, 1, MaxLayoutLines);          // they index the tables
    layout.ColumnCount = std::clamp(+layout.ColumnCount, 1, MaxLayoutColumns);
    layout.RowCount = std::clamp(+layout.RowCount, 1, MaxLayoutLines / layout.ColumnCount);
    return layout;
}

void StoreSignLayout(const TSignLayout& layout)
{
    PutParam(SignLayoutBlock, layout);
    SignLayoutTables = layout;
}

float InnerSignWidth(const TSignLayoutSettings& s) { return s.Size.SignWidth - s.Size.SignMarginLeft - s.Size.SignMarginRight; }
float InnerSignHeight(const TSignLayoutSettings& s) { return s.Size.SignHeight - s.Size.SignMarginBottom - s.Size.SignMarginTop; }
