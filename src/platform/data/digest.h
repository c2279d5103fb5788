#pragma once
// Digests, compression, ciphers and the text forms of bytes. From any thread.

#include <optional>
#include <string>
#include <string_view>

namespace platform {

std::string Md5(std::string_view bytes);         // 32 lower-case hex digits
std::string Md5OfFile(const std::string& path);  // throws FileError

std::string Gzip(std::string_view bytes);
std::optional<std::string> Gunzip(std::string_view zipped, size_t limit);  // none when damaged, or too long

std::string EscapeQuery(std::string_view text);  // form style: a space becomes "+"
std::string UnescapeQuery(std::string_view text);
std::string Base64(std::string_view bytes);
std::string RandomBytes(size_t count);  // fit for secrets
std::string RandomId();                 // 8-4-4-4-12 lower-case hex digits
std::string PlainRandomId();            // the same without hyphens

// A cipher for whole files that notices a wrong key and a changed byte: Unseal then gives none. Any text serves as a
// key. Sealing the same bytes with the same key gives the same result.
std::string Seal(std::string_view bytes, std::string_view key);
std::optional<std::string> Unseal(std::string_view sealed, std::string_view key);

}  // namespace platform
