# Writes HEADER with the CRC-32 of FILE, which gzip puts behind what it packs.
execute_process(COMMAND gzip -c ${FILE} COMMAND tail -c 8 COMMAND od -An -tx4 -N4
                OUTPUT_VARIABLE checksum OUTPUT_STRIP_TRAILING_WHITESPACE COMMAND_ERROR_IS_FATAL ANY)
string(STRIP "${checksum}" checksum)
file(WRITE ${HEADER} "// Made by the build.
#pragma once
#include <cstdint>
inline constexpr uint32_t kDefaultXexCrc32 = 0x${checksum};
")
