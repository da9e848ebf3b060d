// The sign-text editor: texts are typed in place on the plate, and the side menu shows and changes every value of
// the line. It begins with the current line and leaves the store in order after every command.
#pragma once

enum TSignEditorMode { EditSign = 0, EditGraphicText = 2 };    // an empty store gets its first line, or has it already
void RunSignTextEditor(TSignEditorMode mode);
