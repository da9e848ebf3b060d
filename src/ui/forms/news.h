// A picture of news from the server at the start. It was fetched during the run before, so that nobody waits for it.
#pragma once

void ShowNewsWindow();                    // nothing while no server is set
