// What an edit leaves as it was keeps its property: "Cut out outside", a hole, a relief object. What it changes loses it.
#pragma once
#include <map>
#include <string>

#include "services/vector_records.h"

class TKeptProperties {
public:
    void TakeFrom(TVectorArray& records);     // they are plain for the edit
    bool PutBack(TVectorArray& changed);      // False: some would be lost, and the user doesn't want that. He is asked once

private:
    std::multimap<std::string, float> properties;          // by the points of their elements
    bool mayBeLost = false;
};
