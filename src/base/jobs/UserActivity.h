#pragma once

namespace lorimel {

// Keeps the computer awake while a long job runs. How that is done is registered from above; until then
// there is no activity, which is a null token.
using UserActivity = void*;
struct UserActivityFunctions {
    UserActivity (*begin)();
    bool (*end)(UserActivity*);
};
void registerUserActivity(const UserActivityFunctions& functions);
UserActivity VQProcessUserActivityBegin();
bool VQProcessUserActivityEnd(UserActivity* activity);

} // namespace lorimel
