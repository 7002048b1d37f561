// Options for every program that is built with sanitizers. They find these two functions by their names.

/// Without this option the leak check crashes now and then, because it misreads where some thread-local
/// variables of libraries lie. It still finds what such variables hold.
extern "C" const char* __asan_default_options();
extern "C" const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}

extern "C" const char* __ubsan_default_options();
extern "C" const char* __ubsan_default_options() {
    return "print_stacktrace=1";
}
