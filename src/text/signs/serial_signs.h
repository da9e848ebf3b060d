// Many signs of one size on one plate, their texts from a list.
#pragma once

void RunSerialSignMenu();                     // 1381
