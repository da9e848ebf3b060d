// What Enter, Backspace and Del do between text lines, as in a word processor: lines are split, joined, added and taken out,
// and their block closes up. Each is one step to undo. Lines count from 1, characters from 0.
#pragma once

struct TTextPlace { int line = 0, character = 0; };       // of the text cursor; line 0: nothing was changed

TTextPlace SplitTextLine(TTextPlace at);
TTextPlace JoinWithPreviousTextLine(int number);          // an empty line goes even where there is no block
TTextPlace JoinWithNextTextLine(int number);
TTextPlace AddTextLine(int like);                         // behind all others, empty, and below the one that it is like; 0: like none
TTextPlace DeleteTextLine(int number);
