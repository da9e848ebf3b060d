// A window that pages through the relief objects, shows each in the drawing, and hands one over to an action.
#pragma once
#include <cstddef>

#include "reliefobjects/object_layer.h"

enum TBrowserAction { BrowserCancelled, BrowserEdits, BrowserOrders, BrowserDeletes, BrowserCopies, BrowserExchanges };

TBrowserAction RunObjectBrowser(const TObjectLayer& layer, size_t& index);         // begins at the index and leaves the current one there
