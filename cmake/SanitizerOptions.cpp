// Options for all programs that are built with sanitizers. The sanitizers find these two functions by their
// names.

/// Without this option, the leak check sometimes crashes, because it uses wrong addresses for thread-local
/// variables of libraries. With the option, it still finds the memory to which such variables point.
extern "C" const char* __asan_default_options();
extern "C" const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}

extern "C" const char* __ubsan_default_options();
extern "C" const char* __ubsan_default_options() {
    return "print_stacktrace=1";
}
