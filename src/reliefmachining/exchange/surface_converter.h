// IGES and VDA-FS surfaces come in through a program of the user's, which gets the file's name and leaves an STL file.
#pragma once

void ImportThroughConverter();                // 3316
