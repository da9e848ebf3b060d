#include "ui/web_server.h"

#include "platform/character_set.h"
#include "platform/system.h"
#include "platform/text.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "ui/widgets/parameter_dialog.h"

struct TServer { TText<255> address; };

std::string ServerAddress()
{
    std::string address = TrimLeadingBlanks(TrimTrailingBlanks(std::string_view(GetParam(ServerBlock).address)));
    while (address.ends_with('/')) address.pop_back();
    if (address.empty()) return address;
    const bool web = address.starts_with("http://") || address.starts_with("https://");
    return web ? address : "http://" + address;
}

void SetServer(std::string_view address) { PutParam(ServerBlock, TServer{address}); }

void EditServer()
{
    auto server = GetParam(ServerBlock);
    if (EditSettings(server, 4320, {{4321, &TServer::address, Row::Text(48)}})) PutParam(ServerBlock, server);
}

bool RequireServer()
{
    if (ServerAddress().empty()) InfoBox(TextLines({6300, 6301, 6302, 6303}));
    return !ServerAddress().empty();
}

void OpenInBrowser(const std::string& page)
{
    if (!OpenWithDesktop(page)) InfoBox(TextLines({6306, 6307}) + "\r\n" + ShownPath(page));
}

void OpenServerPage(std::string_view path) { OpenInBrowser(ServerAddress() + std::string(path)); }
