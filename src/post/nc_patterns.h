// Blocks as patterns that look like the program they give:
//     "G0 Z<safe> | <take><tool><M> | <spindle> M3 | G0<approach><coolant due>"
// A bar with its two blanks parts the blocks. Words in angle brackets stand in post/nc_words.h: some are
// text, some only change the writer's state, and <if rotary> or <unless rotary> leaves out the rest of its
// block. A block without text isn't written. <raw> in front keeps number and line end away, <line> does
// too but ends the line. A misspelled word doesn't compile.
#pragma once
#include <string_view>

#include "post/nc_words.h"
#include "post/writer.h"

class TNcPattern {
public:
    consteval TNcPattern(const char* pattern) : text(pattern)
    {
        for (auto rest = text; !rest.empty();) {
            const auto open = rest.find('<');
            if (open == rest.npos) return;
            const auto close = rest.find('>', open);
            if (close == rest.npos) throw "a word isn't closed";
            if (!IsNcWord(rest.substr(open + 1, close - open - 1))) throw "no such word in nc_words.h";
            rest.remove_prefix(close + 1);
        }
    }
    constexpr TNcPattern() = default;
    std::string_view text;
};

void WriteNcBlocks(TNcBlockWriter& nc, const TNcPattern& pattern);

struct TDialectBlocks {                        // a row of the tables
    TDialects dialects;
    TNcPattern blocks;
};

// A large table lies in several files, one for each family of controllers. Blocks without text: another one has
// this dialect.
using TBlockTable = TNcPattern (*)(int dialect);
void WriteNcBlocks(TNcBlockWriter& nc, std::initializer_list<TBlockTable> tables);
