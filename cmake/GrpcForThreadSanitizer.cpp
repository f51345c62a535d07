// The thread sanitizer cannot see gRPC's locks. These suppressions are compiled into the programs that load gRPC, so
// that all others still report races in their use of OpenSSL.

extern "C" __attribute__((visibility("default"))) const char *__tsan_default_suppressions()
{
    return "race:libgrpc\nrace:libgpr\nrace:libabsl\nrace:libupb\nrace:libssl\nrace:libcrypto\ndeadlock:libgrpc\n";
}
