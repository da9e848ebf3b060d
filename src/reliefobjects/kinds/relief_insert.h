// The object that puts a relief file into the relief: anywhere, in any size, turned and mirrored.
#pragma once

bool InsertPictureRelief();                   // a picture becomes such a file in the project folder first. True: it is stored
