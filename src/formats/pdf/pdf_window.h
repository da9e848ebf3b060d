// The user picks a PDF file and one of its pages, and sees the page beside the lines that he will get of it.
#pragma once

void RunPdfImportWindow();                    // what it shows when it closes goes to the current layer; Esc takes nothing
