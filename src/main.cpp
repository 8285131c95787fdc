#include <malloc.h>

#include "app/AppRun.h"
#include "platform/Library.h"
#include "text/Characters.h"

using namespace lorimel;

int main(int argc, char** argv) {
    // Hundreds of threads wait for disks, and each would keep memory of its own.
    mallopt(M_ARENA_MAX, 8);
    mallopt(M_MMAP_THRESHOLD, 1 << 20); // covers go back to the system at once
    VQLibraryInit(Library_Online);
    VQBaseAppInfoRecord product;
    product.appKey = "lorim1";
    product.buildNumber = numberAtStart(LORIMEL_BUILD_NUMBER);
    product.homeURL = LORIMEL_HOME_URL;
    product.supportURL = LORIMEL_SUPPORT_URL;
    product.appStoreURL = LORIMEL_STORE_URL;
    product.storeId = LORIMEL_STORE_ID;
    return VQAppRun(argc, argv, product);
}
