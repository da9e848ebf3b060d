// Ready-made drawings, reliefs and pictures from the server, seen as small pictures. Whatever comes from there
// is kept in the folder "Muster" and opened only when all of it has arrived.
#pragma once

void RunPatternBrowser();                 // command 6006
