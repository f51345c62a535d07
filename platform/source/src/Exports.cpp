#include <Quillan/QuillanSplitter.h>

// PLACEHOLDER: nothing is created yet.
int CreateSourceInstance(IQuillanSplitter **)
{
    return 3;
}
int ReleaseSourceInstance(IQuillanSplitter *)
{
    return 3;
}
