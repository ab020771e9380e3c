// For tests: while one of these lives, no thread can be started.
#pragma once

#include <pthread.h>

#include <cstddef>

class NoNewThreads {
public:
    NoNewThreads() {
        pthread_getattr_default_np(&usual);
        pthread_attr_t endless;
        pthread_getattr_default_np(&endless);
        // Larger than the address space, so no stack can be allocated.
        pthread_attr_setstacksize(&endless, size_t(1) << 47);
        pthread_setattr_default_np(&endless);
        pthread_attr_destroy(&endless);
    }
    ~NoNewThreads() {
        pthread_setattr_default_np(&usual);
        pthread_attr_destroy(&usual);
    }
    NoNewThreads(const NoNewThreads&) = delete;

private:
    pthread_attr_t usual;
};
