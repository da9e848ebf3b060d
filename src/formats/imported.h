// What a reader makes of a file's bytes, and the steps that every import command takes with it. A reader knows neither
// the screen nor the disk. The drawing gets all that the reader gives, or nothing.
#pragma once
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "formats/import_notices.h"
#include "services/program_texts.h"
#include "services/text_records.h"
#include "services/vector_records.h"

constexpr int MessageTooMuchData = 4701;

struct TImported {
    TVectorArray records = {};                // for the current layer
    bool markersChooseLayers = false;         // what follows a KindLayer goes to that layer; else the marker is kept like any record
    std::vector<TTextLineRecord> texts = {};
    std::string problem = {};                 // why the file is refused
    std::string fault = {};                   // why reading ended early; what came before is kept
    std::string warning = {};                 // what the user must know about the result: a box
    std::string remark = {};                  // what he may like to know: the status line
    int remarkColor = 274;                   // that of all texts there
    bool zooms = true;
    struct TUnit { std::string name; double scale = 1; } unit = {};       // that the file names, when it was read in another one
    double highestFeed = 0;                   // of the file's words, taken as millimetres a minute; the slow ones may count something else
    bool depthsFromSafeHeight = false;        // as machines count them that know nothing of the surface
    bool depthsGoOnFromFlat = false;          // behind a flat line they count from its depth
};
TImported Refused(int message, int line = 0);
std::string LineText(int line);                                              // "Line 12"
std::string FaultAt(int message, int line, std::string_view spot = {});      // line 0: the file has no lines
void NoteUnknown(std::string& remark, std::string_view command);   // lists each once

// Files may have more layers than the drawing. They begin again at 0: behind its last one, or in some formats with it.
int WrappedLayer(int number);
int LayerBelowHighest(int number);
std::map<int, TVectorArray> SplitAtLayerMarkers(const TVectorArray& records, int firstLayer);

struct TImportFile { std::string name, bytes; };
std::string AskImportFileName(std::string_view extension, int dialogKind = 0);           // empty: cancelled
std::optional<TImportFile> AskImportFile(std::string_view extension, int dialogKind = 0);
std::optional<TImportFile> ReadImportFile(std::string_view name);            // nothing: the user has been told

std::string ImportProblem(const TImported& imported);             // its own, or that it is empty or no drawing can hold it
bool AcceptImport(const TImported& imported);                      // false: the user has been told the problem
double OfferTrueSize(TImported& imported);                         // by the unit that the file names; returns the scale that was taken
void ScaleImport(TImported& imported, double scale);
void TellAboutImport(const TImported& imported);                   // once it is in: what it left out
bool AddImportToDrawing(TImported imported);                       // if it is accepted; asks what the file leaves open, and shows it

enum TAfterEsc { EscKeepsWhatCame, EscKeepsNothing };
bool ReadWatched(std::string_view bytes, const std::function<void()>& read);      // with a progress bar; false: stopped with Esc
void NoteEsc(TImported& imported);
void ImportFile(std::string_view extension, int dialogKind, TImported (*read)(std::string_view bytes), TAfterEsc = EscKeepsWhatCame);     // all of the above
