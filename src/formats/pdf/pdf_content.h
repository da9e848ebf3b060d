// The lines and curves of one page of a PDF file, in millimetres from the page's own origin. Texts, pictures and paths
// that only clip stay behind.
#pragma once
#include <string>

#include "formats/imported.h"
#include "platform/pdf.h"

struct TPdfPage {
    TImported imported;
    TExtentsRecord paper;
    std::string missing;                      // what it holds beside its paths
};
TPdfPage ReadPdfPage(const TPdfFile& file, int page, int curveSteps);

std::string PdfLogText(const TPdfFile& file, const TPdfPage& page, int curveSteps);      // what the file says, and what came of it
