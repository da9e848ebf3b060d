// The flat signs of the system's own windows, in the manner of the program's icons.
// Only for this folder's own sources.
#pragma once
#include <QIcon>
#include <QStyle>

QIcon SignOf(QStyle::StandardPixmap meaning);  // null for a meaning without one
