#include <Corvane/Corvane.h>

// PLACEHOLDER: the other exported functions follow with the relay session.
const char *KESH::KQ_player_get_version()
{
    return "1.0.0.10685_974883c";
}
