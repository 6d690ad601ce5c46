// fmt and spdlog for this machine, compiled once: as headers alone they are two thirds of a file's compilation.
#include <fmt/format-inl.h>
#include <spdlog/common-inl.h>
#include <spdlog/details/backtracer-inl.h>
#include <spdlog/details/file_helper-inl.h>
#include <spdlog/details/log_msg-inl.h>
#include <spdlog/details/log_msg_buffer-inl.h>
#include <spdlog/details/null_mutex.h>
#include <spdlog/details/os-inl.h>
#include <spdlog/details/periodic_worker-inl.h>
#include <spdlog/details/registry-inl.h>
#include <spdlog/logger-inl.h>
#include <spdlog/pattern_formatter-inl.h>
#include <spdlog/sinks/ansicolor_sink-inl.h>
#include <spdlog/sinks/base_sink-inl.h>
#include <spdlog/sinks/basic_file_sink-inl.h>
#include <spdlog/sinks/sink-inl.h>
#include <spdlog/sinks/stdout_sinks-inl.h>
#include <spdlog/spdlog-inl.h>

#include <mutex>

// The -inl headers hold the bodies of fmt's and spdlog's templates, and a body reaches the object
// file only once it is instantiated. Files that see only the declarations link against the copies
// made here, so taking a line out shows up as an unresolved symbol at link time.
FMT_BEGIN_NAMESPACE
namespace detail {
template void vformat_to(buffer<char>&, string_view, typename vformat_args<>::type, locale_ref);
template auto thousands_sep_impl(locale_ref) -> thousands_sep_result<char>;
template auto thousands_sep_impl(locale_ref) -> thousands_sep_result<wchar_t>;
template auto decimal_point_impl(locale_ref) -> char;
template auto decimal_point_impl(locale_ref) -> wchar_t;
// Floating-point formatting gets its shortest digits from these two, one for each width.
template auto dragonbox::to_decimal(float) noexcept -> dragonbox::decimal_fp<float>;
template auto dragonbox::to_decimal(double) noexcept -> dragonbox::decimal_fp<double>;
template void buffer<char>::append(const char*, const char*);
template void buffer<wchar_t>::append(const wchar_t*, const wchar_t*);
}  // namespace detail
FMT_END_NAMESPACE

namespace spdlog {
// The class itself is no template, but this constructor is one, over its iterators, so it needs a
// line of its own.
template logger::logger(std::string, sinks_init_list::iterator, sinks_init_list::iterator);
namespace sinks {
template class base_sink<std::mutex>;
// null_mutex locks nothing: for sinks that a single thread uses.
template class base_sink<details::null_mutex>;
template class basic_file_sink<std::mutex>;
// console_mutex stands for one mutex shared by the whole process, so output to stdout and stderr
// takes turns. The base is listed because instantiating a derived class doesn't instantiate its
// base's members explicitly.
template class stdout_sink_base<details::console_mutex>;
template class stdout_sink<details::console_mutex>;
template class stderr_sink<details::console_mutex>;
template class ansicolor_sink<details::console_mutex>;
template class ansicolor_stdout_sink<details::console_mutex>;
template class ansicolor_stderr_sink<details::console_mutex>;
}  // namespace sinks
}  // namespace spdlog
