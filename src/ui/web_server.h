// The server that news, patterns and web pages come from. Its address is a setting and empty at first: until the
// user enters one, nothing goes out.
#pragma once
#include <string>
#include <string_view>

std::string ServerAddress();                               // "http://server", without a slash behind it; empty for none
void SetServer(std::string_view address);                  // as people write it

void EditServer();
bool RequireServer();                                      // false when there is none: the user was told where to set one

void OpenInBrowser(const std::string& page);               // a file or an address; without a browser the user is told which
void OpenServerPage(std::string_view path);                // "/ANGEBOTE.HTM", in the user's browser
