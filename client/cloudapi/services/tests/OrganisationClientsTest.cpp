#include "ClientTest.h"

#include "cloudapi/services/BmsBranchApi.h"

using namespace iot;
using namespace testing;

using OrganisationClients = ClientTest;

TEST_F(OrganisationClients, ReadTheTreeWithTheTokenOfTheSignIn)
{
    BmsBranchApi branches(key, secret, host);
    branches.UpdateToken(signIn());

    bms::GetBranchChildrenListResp roots, children;
    EXPECT_EQ(branches.GetRootBranchList(roots), 0);
    ASSERT_EQ(roots.data().resultlist_size(), 1);
    bms::GetBranchInfoReq request;
    request.set_branchid(roots.data().resultlist(0).id());
    EXPECT_EQ(branches.GetBranchChildrenList(request, children), 0);
    ASSERT_EQ(children.data().resultlist_size(), 4);
    EXPECT_EQ(children.data().resultlist(0).name(), "华东区");
}
