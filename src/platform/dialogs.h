// Questions that the system's own windows ask. Texts are in the program's own set.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/canvas.h"

enum class BoxIcon { None, Information, Question, Warning, Error };
enum class BoxButtons { Ok, OkCancel, YesNo, YesNoCancel };
enum class BoxAnswer { Ok, Cancel, Yes, No };

BoxAnswer ShowMessageBox(std::string_view caption, std::string_view text, BoxIcon icon = BoxIcon::Information, BoxButtons buttons = BoxButtons::Ok);

struct FileDialogFilter {
    std::string name, patterns;                            // "Drawings", "*.SLD;*.LG1"
};

struct FileDialogRequest {
    bool save = false;
    std::string title, folder, name, extension;            // the extension is added to a name without one
    std::vector<FileDialogFilter> filters;
    int filter = 0;                                        // the one chosen, also after the dialog
    // A row below the files: buttons, a line of text and a picture that follow the selected file.
    std::vector<std::string> buttons;
    std::function<void(int button, const std::string& path)> pressed;
    std::function<std::string(const std::string& path)> note;
    std::function<void(Canvas& canvas, const std::string& path)> preview;
    int previewWidth = 0, previewHeight = 0;
};

std::optional<std::string> ChooseFile(FileDialogRequest& request);     // nothing when cancelled
std::optional<std::string> ChooseFolder(std::string_view title, const std::string& folder);
