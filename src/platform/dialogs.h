// Questions that the system's own windows ask. Texts are in the program's own set, file names as files.h has them.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/canvas.h"

enum class TBoxIcon { None, Information, Question, Warning, Error };
enum class TBoxButtons { Ok, OkCancel, YesNo, YesNoCancel };
enum class TBoxAnswer { Ok, Cancel, Yes, No };

// Without a window, as in small tests, it is written to the error output and answered with Ok or No.
// Enter presses the first button, or that for No.
TBoxAnswer ShowMessageBox(std::string_view caption, std::string_view text, TBoxIcon icon = TBoxIcon::Information, TBoxButtons buttons = TBoxButtons::Ok,
                         bool enterSaysNo = false);

struct TFileDialogFilter {
    std::string name, patterns;            // "Drawings", "*.SLD;*.LG1"; the first pattern gives a new name its extension
};

// A row below the files follows the selected one: its note, a picture of it, and buttons. Only what there is shows.
struct TFileDialogPanel {
    bool noteShown = true;
    std::string noteCaption;
    std::string note;                      // to be saved with the file; comes back as it was edited
    bool noteEditable = false;
    std::function<std::string(const std::string& file)> noteOf;        // for files that are there

    std::string previewCaption;
    bool previewOn = false, previewPossible = false;
    std::function<void(TCanvas& canvas, const std::string& file)> preview;

    struct Button { std::string text; bool enabled = true; };
    std::vector<Button> buttons;
    std::function<bool(int button, std::string& note, const std::string& file)> pressed;   // true closes the dialog
};

struct TFileDialogRequest {
    bool save = false;
    std::string title;
    std::string file;                      // a folder with its backslash, or a file to begin with
    std::vector<TFileDialogFilter> filters;
    int filter = 0;                        // the chosen one, before and after
    std::string acceptText, cancelText, typesText, nameText, folderText;   // empty: the system's own words
    std::function<bool(const std::string& file)> mayChoose;                // false keeps the dialog open; asks before a file is replaced, as nobody else does
    std::optional<TFileDialogPanel> panel;
    int closedBy = -1;                     // the panel's button that closed it; file is then what was selected, or the folder
};

std::optional<std::string> ChooseFile(TFileDialogRequest& request);     // nothing when cancelled or closed by a button
