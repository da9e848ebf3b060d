// What a reader makes of a file's bytes, and the steps that every import command takes with it. A reader knows neither
// the screen nor the disk. The drawing gets all of an import or nothing.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "services/program_texts.h"
#include "services/text_records.h"
#include "services/vector_records.h"

enum TImportMessage { MessageIncompleteData = 5, MessageUnreadable = 28, MessageTooMuchData = 4701 };

struct TImported {
    TVectorArray records = {};                // for the current layer
    bool markersChooseLayers = false;         // what follows a KindLayer goes to that layer; else the marker is kept like any record
    std::vector<TTextLineRecord> texts = {};
    std::string problem = {};                 // why the file is refused
    std::string warning = {};                 // what the user must know about the result: a box
    std::string remark = {};                  // what he may like to know: the status line
};
TImported Refused(int message, int line = 0);
TImported Refused(std::string_view problem, int line = 0);
void NoteUnknown(std::string& remark, std::string_view command);   // lists each once

int WrappedLayer(int number);                 // files may have more layers than the drawing: they begin again at 0
std::map<int, TVectorArray> SplitAtLayerMarkers(const TVectorArray& records, int firstLayer);

struct TImportFile { std::string name, bytes; };
std::string AskImportFileName(std::string_view extension, int dialogKind = 0);           // empty: cancelled
std::optional<TImportFile> AskImportFile(std::string_view extension, int dialogKind = 0);
std::optional<TImportFile> ReadImportFile(std::string_view name);            // nothing: the user has been told

std::string ImportProblem(const TImported& imported);             // its own, or that it is empty or no drawing can hold it
bool AcceptImport(const TImported& imported);                      // false: the user has been told the problem
bool AddImportToDrawing(const TImported& imported);                // if it is accepted; shows it, its warning and its remark

void ImportFile(std::string_view extension, int dialogKind, TImported (*read)(std::string_view bytes));     // all of the above
