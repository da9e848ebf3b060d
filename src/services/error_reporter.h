// What ErrorCode means beyond the file errors of logged_files.h, and the box that tells the user.
#pragma once

enum TCamErrorCode : int {
    ErrorTooManyPoints = 2,                   // also: clearing passes that cross
    ErrorTooManyContours = 3,
    ErrorDisk = 4,
    ErrorContoursCross = 8,
    ErrorContourFault = 13,
    ErrorHatchBoundary = 40, ErrorHatchEmpty = 41, ErrorHatchData = 42, ErrorHatch23 = 43, ErrorHatchTooMany = 44, ErrorHatchAngle = 45,
    ErrorPathWrite = 50,
    ErrorToolRadius = 51,
    ErrorToolAngle = 52,
    ErrorCrossingsMarked = 53,                // the user was told, and sees where
    ErrorBallNose = 55,
    ErrorPathTooLong = 56,                    // sizes that are each allowed ask for more points than the memory holds
    ErrorNoData = 100,
    ErrorTooManyPaths = 101,
    ErrorPathOpen = 102,                      // a contour that doesn't close; or a short write
    ErrorNoPath = 103,
    ErrorStripTooNarrow = 105,
};

inline TCamErrorCode ErrorOfTip(float ballRadius) { return ballRadius > 0 ? ErrorBallNose : ErrorToolRadius; }      // that has no flat end

void ReportCamError();                        // tells what ErrorCode says; clears only file errors
void ReportAndForgetError();                  // before the user goes on
