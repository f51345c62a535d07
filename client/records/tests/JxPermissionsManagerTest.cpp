#include "records/JxPermissionsManager.h"

#include <gtest/gtest.h>

TEST(JxPermissionsManager, TreatsAnUnknownRoleAsAUser)
{
    JxPermissionsManager permissions;
    const std::tuple<const char *, int, const char *> roles[] = {{"system", 0, "System"},
                                                                 {"admin-system", 1, "Admin_System"},
                                                                 {"admin", 2, "Admin"},
                                                                 {"admin-normal", 3, "Admin_Normal"},
                                                                 {"user", 4, "User"},
                                                                 {"admin-branch", 5, "Admin_Branch"},
                                                                 {"admin-video", 6, "Admin_Video"},
                                                                 {"admin-special", 7, "Admin_Special"},
                                                                 {"Admin", 4, "User"},
                                                                 {"", 4, "User"}};
    for (const auto &[role, type, nameForPages] : roles) {
        permissions.roleName = role;
        EXPECT_EQ(permissions.GetRoleType(), type) << role;
        EXPECT_EQ(permissions.GetRoleTypeName(), nameForPages) << role;
    }
}
