/*
 * Compiles the one shared instantiation that the header declares extern.
 */
#include <Wexholm/Context.h>

template class Context<QVariantMap>;
