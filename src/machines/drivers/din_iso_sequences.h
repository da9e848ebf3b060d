// The fifteen dialects of the machine type that writes a DIN/ISO file. In a sequence "|" ends a block, one that comes
// out empty is left out, and these stand for words:
//   {T} tool   {S} spindle speed   {M} M06 or M66   {F} a slow feed   {n} the tool's number   {name} of the program
//   {safe} the safe height   {start} X and Y of the clamping device   {x} {y} {z} the travels
//   {words} the axes of the move that waits for the tool   {go} that move as a block, if there is one
//   {here} its X and Y as a block, with a turn through the start for a rotary axis   {M37} that word, with coolant
// Behind a tool change the lift comes again, as the user may have touched off the new tool.
#pragma once
#include <string_view>

struct TDinIsoDriverDialect {
    std::string_view head, toolChange, stop, end = "M30";
    std::string_view coolantOn = "M8", coolantOff = "";
    std::string_view open = "(", close = ")";                 // of comments; without them there are none
    std::string_view rapid = "G0", rotaryAxis = " A";
    std::string_view firstToolChange = {};                    // where it differs
    bool feedAfterChange = false;                             // the controller forgets it
};

constexpr TDinIsoDriverDialect DinIsoDriverDialects[] = {
    {.head = "{T} G17 {S} M6|G0 G40 G90 Z{safe}|G0{start}", .toolChange = "G0 Z{safe}|{T} {S}|G0 Z{safe}|{go}", .stop = "M9|S0"},
    {.head = "%{name} G71|G30 G17 X0 Y0 Z0|G31 G90 X{x} Y{y} Z{z}|{T} G17 {S} M6|G0 G40 G90 Z{safe}|G0{start}",
     .toolChange = "G0 Z{safe}|{T} G17 {S} M6|G0 G40 G90 Z{safe}|{go}", .stop = "", .end = "M30|N9999 %{name} G71",
     .coolantOn = "M13", .coolantOff = "M3", .rotaryAxis = " B", .feedAfterChange = true},
    {.head = "G90|G52|{T}|{S}|G0 Z{safe}|G0{start}|G1 Z0 {F}", .toolChange = "G0 Z{safe}|{T}|{S}|G0 Z{safe}|{here}|G1{words} {F}", .stop = "", .end = "M9|M30"},
    {.head = "%|{T} {S}|G0 G90 Z{safe}|G0{start}", .toolChange = "G0 Z{safe}|{T} {S}|G0 Z{safe}|{go}", .stop = "M9|S0", .end = "#", .open = ";", .close = ""},
    {.head = "G90|R Z{safe}|R{start}|R Z10.|M05|G49 R|M1201|{T} M06|G48 R|M03 {S} R Z0.0",
     .toolChange = "R Z{safe}|M05|G49 R|M1201|{T} M06|G48 R|M03 {S} R Z{safe}|{go}", .stop = "M9|M5", .end = "M2", .rapid = "R"},
    {.head = "G98 X0 Y0 Z0 I{x} J{y} K{z}|{T} G17 {M}|{S} M3|G0 G40 G90 Z{safe}|G0{start}",
     .toolChange = "G0 Z{safe}|S0 M0|{T} {M}|{S} M3|G0 Z{safe}|{go}", .stop = "", .rotaryAxis = " B"},
    {.head = "{name}*%|G64 G17 G90 {S} M3 {T}|G0 Z{safe}|G0{start}", .toolChange = "G0 Z{safe}|{T} {S} M6|G0 Z{safe}|{go}", .stop = "", .end = "M30|?|0000",
     .coolantOn = "M3 M8", .coolantOff = "M3", .open = ""},
    {.head = "H<R7>=|P1000|G13 M5|{T} G17 {S} M6|M3|G0 G40 G90 Z{safe}|G0{start}", .toolChange = "G0 Z{safe}|G13 M5|{T} {S} M6|M3|G0 Z{safe}|{go}", .stop = "",
     .end = "G13 M9|M5|%", .coolantOn = "G13 M8", .coolantOff = "G13 M9", .rotaryAxis = ""},
    {.head = "%1|G0 G90 Z{safe}|G0{start}", .toolChange = "G0 Z{safe}|{T} {S} M3|G0 Z{safe}|{go}", .stop = "M9|M5", .coolantOn = "M3 M8", .coolantOff = "M3",
     .rotaryAxis = " C"},
    {.head = "FASTVEL 16700|FASTABS Z{safe}|FASTABS{start}", .toolChange = "FASTABS Z{safe}|{T}|{S}|FASTABS Z{safe}|{go}", .stop = "", .end = "PROGEND",
     .coolantOn = "COOLANT ON", .coolantOff = "COOLANT OFF", .open = ";", .close = "", .rapid = "FASTABS", .feedAfterChange = true},
    {.head = "%1|G0 G90 Z{safe}|G0{start}", .toolChange = "G0 Z{safe}|M6|{T} {S} M3|G0 Z{safe}|{go}", .stop = "M9|M5", .coolantOn = "M3 M8", .coolantOff = "M3",
     .firstToolChange = "{T} {S} M3|G0 Z{safe}|{go}"},
    {.head = "%PM9000|N9000|G18 {T} M6|G40 {S} M3|G0 Y{safe}|G0{start}",
     .toolChange = "G0 Y{safe}|{T} {S} M6|M3|G0 Y{safe}|{go}", .stop = "", .end = "M30|\x04", .coolantOff = "M9", .open = ""},
    {.head = "G00|(UOT,1,X0,Y0,Z-200)|G17|M05 S0|G79 Z0|{T} M6|h1|M3 {S}|G00 G90|G0{start}",     // G79 Z0 has lifted it to the top
     .toolChange = "G0 Z{safe}|{M37}|M5 S0|h0|G79 Z0|{T} M6|h{n}|M3 {S}|{go}", .stop = "G0 M05 S0|{M37}|h0|G79 Z0",
     .coolantOn = "M36", .open = ";", .close = ""},
    {.head = "{T} G17 {S} M6|G0 G40 G90 Z{safe}|G0{start}", .toolChange = "G0 Z{safe}|{T} {S}|G0 Z{safe}|{go}", .stop = "M9|S0"},
    {.head = "{T} L31|M3 {S}|M41|G0 Z{safe}|G0{start}", .toolChange = "G0 Z{safe}|{T} L31|M3 {S}|G0 Z{safe}|{go}", .stop = "M9|S0", .end = "M02|!",
     .coolantOff = "M9", .open = ""},
};
static_assert(std::size(DinIsoDriverDialects) == 15);
