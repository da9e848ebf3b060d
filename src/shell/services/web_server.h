// The server that news, patterns and web pages come from. Its address is a setting and empty at first: until the
// user enters one, nothing goes out.
#pragma once
#include <string>
#include <string_view>

std::string ServerAddress();                               // "http://server", without a slash behind it; empty for none
std::string EnteredServer();                               // as the user wrote it
void EnterServer(std::string_view address);
bool RequireServer();                                      // false: the user was told where to enter one

bool OpenServerPage(std::string_view path);                // "/ANGEBOTE.HTM", in the user's browser
