// The tool paths of the current layer, one after the other: looked at, moved, deleted, copied, or made again with other settings.
#pragma once

void PathListEditorCommand();                 // 858
