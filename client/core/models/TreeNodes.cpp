#include "core/models/TreeNodes.h"

namespace {

// Signals name the types by these aliases.
[[maybe_unused]] const int nodeTypeId = qRegisterMetaType<store_node>("store_node");
[[maybe_unused]] const int nodePointerTypeId = qRegisterMetaType<store_node *>("store_node*");

} // namespace
