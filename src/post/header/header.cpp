#include "post/header/header.h"

namespace {

constexpr TCommentStyle Round{"(", ")"}, RoundBlocks{"(", ")", NumberedBlocks}, Square{"[", "]"}, Percent{"%(", ")"}, Stars{"(* ", " *)"};
constexpr TCommentStyle Spaced{"( ", " )"}, Slashes{"//", ""}, CStyle{"/*", "*/"}, SlashBlocks{"/", "", NumberedBlocks}, Slash{"/", ""};
constexpr TCommentStyle Semicolon{";", ""}, SemicolonBlocks{";", "", NumberedBlocks}, SemicolonRound{";(", ")"};
constexpr TCommentStyle SemicolonRoundBlocks{";(", ")", NumberedBlocks}, UpperCase{"(", ")", UpperCaseBlocks}, Open{"(", ""};
constexpr TCommentStyle None{.written = false};

struct TOpening {
    TDialects dialects;
    TNcPattern before = "";
    TCommentStyle comments = Round;            // program, version, dialect and time
    TCommentStyle cylinder = Round;            // its diameter, with a rotary axis
    TCommentStyle tools = Round;
    TNcPattern after = "";
    TNcPattern belowComments = "";
};
constexpr auto Openings = ByDialect<TOpening>({
    {{1}, "", Round, SemicolonRound, SemicolonRound},
    {{2, 78}, "", RoundBlocks, None, RoundBlocks, "", "<if rotary>(<cylinder text>)"},
    {{4}, "", Percent, Percent, Percent},
    {{9, 106}, "IMF_PBL", SemicolonBlocks, Semicolon, SemicolonBlocks},
    {{11}, "", Open, Round, Round},
    {{12}, "", Semicolon, Semicolon, Semicolon},
    {{16}, "<line>%1", None, None, None},
    {{20, 39, 59, 91, 108, 109}, "<line>%0001"},
    {{22}, "", SemicolonBlocks, SemicolonRound, SemicolonRoundBlocks},
    {{25, 81, 113}, "M90", Slashes, Slashes, Slashes},
    {{28}, "<line>O0001;"},
    {{29}, "<line>%10", None, None, None},
    {{32}, "<line>O00000001", Round, Round, Round, "",
     "<if lathe><line>(Mantelfl\xE4" "che Z/W[X], C/H[Y], X/U[Z], T32-Betrieb A-Code ) | "
     "<unless lathe><line>(Planseite, kartesisch, T32-Betrieb A-Code )"},
    {{34, 92, 118}, "<line>%"},
    {{35}, "<line>% | <user lines>", None, None, None},
    {{36}, "", SemicolonBlocks, Semicolon, SemicolonBlocks},
    {{40, 80}, "", Slashes, Slashes, Slashes},
    {{42}, "<line>O0001"},
    {{44}, "<line>DEF TEST ( ) | <line>", Round, None, None, "<line>"},
    {{46}, "", Round, Round, Round, "<line>%%%%"},
    {{48}, "<line><date> | <line>Merowa", Semicolon, Semicolon, Semicolon},
    {{49}, "<raw>\x02\r\r\n | <line>(DFS,P 1234, Merowa,RWED)", Stars, Stars, Stars},
    {{50}, "", Spaced, Spaced, Spaced},
    {{51}, "<Siemens program lines>", Semicolon, Semicolon, SemicolonBlocks},
    {{52}, "", Square, Square, Square},
    {{53}, "<line>%PM<number from 9001>", RoundBlocks, None, RoundBlocks, "<number from 1>",
     "<if rotary><line>[<cylinder text>] | <if rotary>(<cylinder text>)"},
    {{55}, "<line>%<program number> (<program>)"},
    {{56}, "", Round, Round, Round, "<line>%1000"},
    {{57, 65}, "<line>O1233"},
    {{61}, "<line>\x12%"},
    {{62}, "", CStyle, CStyle, CStyle},
    {{64}, "", SemicolonBlocks, Semicolon, Semicolon},
    {{67}, "<line>%PM | <line>N9001"},
    {{68}, "BEGIN PGM 9001 MM", SemicolonBlocks, Semicolon, SemicolonBlocks},
    {{69, 73, 93, 99, 105}, "BEGIN PGM <program> MM", SemicolonBlocks, Semicolon, SemicolonBlocks},
    {{70, 71, 114}, "BEGIN PGM <program> MM", None, None, None},
    {{72, 83}, "<line>%_N_<program>_MPF", SemicolonBlocks, Semicolon, SemicolonBlocks},
    {{74}, "%_N_<program>_MPF", SemicolonBlocks, None, SemicolonBlocks,
     "GETD(AX5) | TRANS | TRAFOOF | DIAMON | M48 | SETMS() | SYNC_OFF | G0 Q1=20 | G54", ";Gravur auf Mantelflaeche | <line>;<cylinder text>"},
    {{75}, "%_N_<program>_MPF", SemicolonBlocks, Semicolon, SemicolonBlocks,
     "GETD(AX5) | TRANS | TRAFOOF | DIAMON | M48 | SETMS() | SYNC_OFF | G0 Q1=20 | G54", ";Gravur auf Stirnflaeche"},
    {{77, 120}, "", Round, Round, Round,
     "<if laser><line>(Werkzeugvermessung mit Laser) | <if probe><line>(Werkzeugvermessung mit Me\xDF" "dose) | "
     "<if no measurement><line>(keine Werkzeugvermessung)"},
    {{79}, "<line>[ | <line>\"<program>\"", None, None, None},
    {{82}, "% //Programmstart", Slashes, Slashes, Slashes},
    {{84}, "<line>% | <line>O1", SlashBlocks, Slash, SlashBlocks},
    {{85, 116}, "<line>% | <line>O1233"},
    {{86, 101, 111}, "<line>%1"},
    {{87}, "", Round, Round, Round, "<line>% | <line>(&P01/0000)"},
    {{88}, "<line>%1234 (<program>)"},
    {{89}, "<line>O0001", None, None, None},
    {{90}, "<line>00001 (<program>)"},
    {{97}, "<line>%PM9<program number> | <line>N9<program number><number from 9001>", RoundBlocks, None, RoundBlocks, "<number from 1>",
     "<if rotary><line>[<cylinder text>] | <if rotary>(<cylinder text>)"},
    {{98}, "<line>&%<program> | <line>% | <line>(&%<program>/000000\")", None, None, None},
    {{102}, "% | <program line>", UpperCase, None, Round, "", "(GRAVUR AUF MANTELFLAECHE) | (<CYLINDER TEXT>)"},
    {{103}, "% | <program line>", UpperCase, None, Round, "", "(GRAVUR AUF STIRNFLAECHE)"},
    {{104}, "", Round, None, Round},
    {{6, 21, 27, 30, 31, 41, 45, 47, 54, 60}, "", None, None, None},
    {Others},
});

constexpr TDialects AsksForComments{0, 25, 81, 113};     // a setting leaves them out

void WriteOpeningLines(TNcBlockWriter& nc)
{
    const auto& opening = Openings[nc.Dialect];
    WriteNcBlocks(nc, opening.before);
    if (AsksForComments.Has(nc.Dialect) && StoredDialectRecord(nc.Settings).HeaderCommentChoice != 1) return;

    for (const auto& text : {ProgramTitle(), VersionText(), "Export " + QuotedDialectName(nc) + DateTimeText()})
        WriteComment(nc, opening.comments, text);
    WriteNcBlocks(nc, opening.belowComments);
    if (nc.RotaryActive) WriteComment(nc, opening.cylinder, CylinderText(nc));
    WriteToolList(nc, opening.tools);
    WriteNcBlocks(nc, opening.after);
}

}  // namespace

void WriteProgramHeader(TNcBlockWriter& nc)
{
    nc.ClearanceHeight = nc.Settings.SafeHeight;
    WriteOpeningLines(nc);
    WriteNcBlocks(nc, {Setup0To63, Setup64To127, ConversationalSetup});  // most take the first tool, so no change follows
    nc.WantedTool = nc.CurrentTool;
}
