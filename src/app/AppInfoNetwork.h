#pragma once

class QWidget;

namespace lorimel {

// What the program hears from its maker while it runs: a configuration, and with it links, a question to rate
// the program and reports of its use. Nothing happens without the address of the maker's server.

// Before the first window, and after the event loop has ended.
void startAppInfoNetwork();
void stopAppInfoNetwork();

// Asks whether to get a newer version, if there is one; once in each run.
void offerNewVersion(QWidget* window);

} // namespace lorimel
