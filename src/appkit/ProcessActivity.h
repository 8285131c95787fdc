#pragma once

// Keeps the computer awake while long jobs run. All jobs share one request to the system, which ends with the
// last of them. From any thread.
int VQNSProcessInfoUserActivityBegin();          // a token, never 0
bool VQNSProcessInfoUserActivityEnd(int& token); // clears the token
