/*
 * Passes both calls on through a pair of function pointers, which at first do nothing. The pair is
 * replaced without a lock, so register before other threads use it.
 */
#include "jobs/UserActivity.h"

namespace lorimel {

namespace {

constinit UserActivityFunctions activityFunctions = {[]() -> UserActivity { return nullptr; },
                                                     [](UserActivity*) { return false; }};

} // namespace

void registerUserActivity(const UserActivityFunctions& functions) {
    activityFunctions = functions;
}

UserActivity VQProcessUserActivityBegin() {
    return activityFunctions.begin();
}

bool VQProcessUserActivityEnd(UserActivity* activity) {
    return activityFunctions.end(activity);
}

} // namespace lorimel
