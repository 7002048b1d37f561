// What every sanitized program starts with. Both names belong to the sanitizers, which look for them.

/// The leak check misreads where some thread-local variables of libraries lie, chance decides whose, and
/// crashes. What such variables hold it finds without that, too.
extern "C" const char* __asan_default_options();
extern "C" const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}

extern "C" const char* __ubsan_default_options();
extern "C" const char* __ubsan_default_options() {
    return "print_stacktrace=1";
}
