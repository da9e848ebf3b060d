// The two editors of a sign's layout. Its boxes show while they are changed; accepted, it is stored and the texts take
// their places. Cancelled, nothing has changed.
#pragma once

bool RunLineLayoutEditor();
bool RunColumnLayoutEditor();
