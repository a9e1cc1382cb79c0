/*
 * Drops two capabilities of the calling thread, so that file permissions bind it even as root.
 */
#include "support/ordinary_rights.h"

#include <linux/capability.h>
#include <sys/syscall.h>
#include <unistd.h>

void KeepOrdinaryRights()
{
    __user_cap_header_struct header = {_LINUX_CAPABILITY_VERSION_3, 0};
    __user_cap_data_struct sets[_LINUX_CAPABILITY_U32S_3] = {};
    syscall(SYS_capget, &header, sets);
    constexpr unsigned rightsOfRoot = 1u << CAP_DAC_OVERRIDE | 1u << CAP_DAC_READ_SEARCH;
    sets[0].effective &= ~rightsOfRoot;
    // While they stayed permitted, they could be made effective again.
    sets[0].permitted &= ~rightsOfRoot;
    syscall(SYS_capset, &header, sets);
}
