// A whole drawing in one file (.SLD), and the commands that open and save drawings. A file is read and checked
// before the work in the data folder changes: what returns false has changed nothing, and the user has been told.
// A saved drawing takes the place of its older version when all of it is on the disk.
#pragma once
#include <string>
#include <string_view>

enum TSldContents { SldWholeDrawing, SldVectorsAlone, SldVectorsWithSettings };    // the last two hold a vector file in place of the layers
bool WriteSldFile(std::string_view target, TSldContents contents = SldWholeDrawing, std::string_view vectorFile = {});
bool ReadSldFile(std::string_view name, bool merge);
struct TOtherFiles;
bool OpenSldWithFiles(std::string_view name, std::string_view bytes, TOtherFiles others);       // it is one of them, and not yet on the disk

bool LoadDrawingFile(std::string_view name);         // .SLD, .LG1 or .H2R; becomes the current drawing
void ShowOpenedDrawing();
void OpenDrawing(bool merge = false);                // asks for the file
void OpenDrawingCommand();                           // offers to save what is there
void RecentDrawingsMenu();

constexpr int MessageNothingToSave = 6582;

// True when the drawing is safe in a file. Whoever discards it afterwards goes on only then.
bool SaveDrawing(bool saveAs);
bool DrawingHasContent();                            // the selection is back in its layer then, if the disk has room
void NoteDrawingInFile();                            // it was saved or opened just now
bool DrawingIsInFile();                              // as it stands: nothing would be lost with it
bool OfferSaveDrawing();                             // and the relief, before another one takes their place; false: they have to stay

std::string CurrentDrawingName();                    // empty: it has none yet
void SetCurrentDrawingName(std::string_view name);
extern std::string DrawingOfLastProgram;             // its name when it went out, or the first one that it has got since

void EditFileNote();
void ExportVectorFileAsSld(std::string_view vectorFile, TSldContents contents);
