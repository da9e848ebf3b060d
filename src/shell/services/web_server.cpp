#include "shell/services/web_server.h"

#include "platform/system.h"
#include "platform/text.h"
#include "shell/services/parameter_store.h"
#include "shell/services/program_texts.h"

constexpr int ServerBlock = 40;

std::string EnteredServer() { return GetParam<TText<255>>(ServerBlock).str(); }
void EnterServer(std::string_view address) { PutParam(ServerBlock, TText<255>(address)); }

std::string ServerAddress()
{
    std::string address = TrimLeadingBlanks(TrimTrailingBlanks(EnteredServer()));
    while (address.ends_with('/')) address.pop_back();
    if (address.empty()) return address;
    const bool web = address.starts_with("http://") || address.starts_with("https://");
    return web ? address : "http://" + address;
}

bool RequireServer()
{
    if (!ServerAddress().empty()) return true;
    InfoBox(GetProgramText(4321) + "\r\n" + GetProgramText(4322) + "\r\n" + GetProgramText(4323));
    return false;
}

bool OpenServerPage(std::string_view path)
{
    const auto address = ServerAddress();
    return !address.empty() && OpenWithDesktop(address + std::string(path));
}
