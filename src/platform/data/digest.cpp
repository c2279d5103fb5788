#include "platform/data/digest.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>
#include <zlib.h>

#include <climits>
#include <cstdio>
#include <memory>
#include <stdexcept>

#include "platform/data/files.h"

namespace platform {
namespace {

void Check(bool done) {
  if (!done) throw std::runtime_error("the cipher library failed");
}

std::string Hex(std::string_view bytes) {
  std::string text;
  for (const unsigned char byte : bytes) {
    text += "0123456789abcdef"[byte >> 4];
    text += "0123456789abcdef"[byte & 15];
  }
  return text;
}

const unsigned char* Data(std::string_view bytes) { return reinterpret_cast<const unsigned char*>(bytes.data()); }
unsigned char* Data(std::string& bytes) { return reinterpret_cast<unsigned char*>(bytes.data()); }

using Digest = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;

Digest NewMd5() {
  Digest digest(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  Check(digest && EVP_DigestInit_ex(digest.get(), EVP_md5(), nullptr));
  return digest;
}

// Used first by a worker thread, the library would not free that thread's state at the end of the program.
const Digest kFirstUse = NewMd5();

std::string Finish(Digest digest) {
  std::string result(16, '\0');
  Check(EVP_DigestFinal_ex(digest.get(), Data(result), nullptr));
  return Hex(result);
}

}  // namespace

std::string Md5(std::string_view bytes) {
  Digest digest = NewMd5();
  Check(EVP_DigestUpdate(digest.get(), bytes.data(), bytes.size()));
  return Finish(std::move(digest));
}

std::string Md5OfFile(const std::string& path) {
  const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "rb"), std::fclose);
  if (!file) throw FileError("cannot read " + path);
  Digest digest = NewMd5();
  std::string block(1 << 16, '\0');
  while (const size_t got = std::fread(block.data(), 1, block.size(), file.get()))
    Check(EVP_DigestUpdate(digest.get(), block.data(), got));
  if (std::ferror(file.get())) throw FileError("cannot read " + path);
  return Finish(std::move(digest));
}

constexpr int kGzipWindow = 15 + 16;  // the largest window, with the header of gzip

std::string Gzip(std::string_view bytes) {
  z_stream stream{};
  Check(deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kGzipWindow, 8, Z_DEFAULT_STRATEGY) == Z_OK);
  std::string zipped(deflateBound(&stream, bytes.size()), '\0');
  stream.next_in = const_cast<Bytef*>(Data(bytes));
  stream.avail_in = static_cast<uInt>(bytes.size());
  stream.next_out = Data(zipped);
  stream.avail_out = static_cast<uInt>(zipped.size());
  const int end = deflate(&stream, Z_FINISH);
  deflateEnd(&stream);
  Check(end == Z_STREAM_END);
  zipped.resize(stream.total_out);
  return zipped;
}

std::optional<std::string> Gunzip(std::string_view zipped, size_t limit) {
  z_stream stream{};
  Check(inflateInit2(&stream, kGzipWindow) == Z_OK);
  stream.next_in = const_cast<Bytef*>(Data(zipped));
  stream.avail_in = static_cast<uInt>(zipped.size());
  std::string bytes, block(1 << 16, '\0');
  int state = Z_OK;
  while (state == Z_OK && bytes.size() <= limit) {
    stream.next_out = Data(block);
    stream.avail_out = static_cast<uInt>(block.size());
    state = inflate(&stream, Z_NO_FLUSH);
    bytes.append(block, 0, block.size() - stream.avail_out);
  }
  inflateEnd(&stream);
  if (state != Z_STREAM_END || bytes.size() > limit) return std::nullopt;
  return bytes;
}

std::string EscapeQuery(std::string_view text) {
  std::string escaped;
  for (const char c : text) {
    const bool plain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' ||
                       c == '_' || c == '.' || c == '~';
    if (plain) escaped += c;
    else if (c == ' ') escaped += '+';
    else escaped += '%' + Hex({&c, 1});
  }
  return escaped;
}

std::string UnescapeQuery(std::string_view text) {
  const auto digit = [&](size_t at) {
    const size_t value = at < text.size() ? std::string_view("0123456789abcdefABCDEF").find(text[at]) : text.npos;
    return value == text.npos ? -1 : static_cast<int>(value < 16 ? value : value - 6);
  };
  std::string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '%' && digit(i + 1) >= 0 && digit(i + 2) >= 0) {
      plain += static_cast<char>(digit(i + 1) * 16 + digit(i + 2));
      i += 2;
    } else {
      plain += text[i] == '+' ? ' ' : text[i];
    }
  }
  return plain;
}

std::string Base64(std::string_view bytes) {
  std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // the library ends it with a zero
  text.resize(static_cast<size_t>(EVP_EncodeBlock(Data(text), Data(bytes), static_cast<int>(bytes.size()))));
  return text;
}

std::string RandomBytes(size_t count) {
  std::string bytes(count, '\0');
  Check(RAND_bytes(Data(bytes), static_cast<int>(count)) == 1);
  return bytes;
}

std::string PlainRandomId() {
  std::string bytes = RandomBytes(16);
  bytes[6] = static_cast<char>((bytes[6] & 0x0F) | 0x40);  // says that it is a random one
  bytes[8] = static_cast<char>((bytes[8] & 0x3F) | 0x80);
  return Hex(bytes);
}

std::string RandomId() {
  std::string id = PlainRandomId();
  for (const size_t at : {8, 13, 18, 23}) id.insert(at, "-");
  return id;
}

namespace {

constexpr size_t kNonce = 12, kTag = 16;

std::string Hmac(std::string_view key, std::string_view bytes) {
  std::string result(32, '\0');
  Check(HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), Data(bytes), bytes.size(), Data(result), nullptr));
  return result;
}

// Enciphers or deciphers; the tag is written or compared. False when it does not fit.
bool Cipher(bool seal, std::string_view key, std::string_view nonce, std::string_view from, char* to, char* tag) {
  const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                               EVP_CIPHER_CTX_free);
  auto* out = reinterpret_cast<unsigned char*>(to);
  int length = 0;
  Check(from.size() <= INT_MAX);
  Check(cipher && EVP_CipherInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Data(key), Data(nonce), seal));
  Check(EVP_CipherUpdate(cipher.get(), out, &length, Data(from), static_cast<int>(from.size())));
  if (!seal) Check(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_AEAD_SET_TAG, kTag, tag));
  if (!EVP_CipherFinal_ex(cipher.get(), out + length, &length)) return false;
  if (seal) Check(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_AEAD_GET_TAG, kTag, tag));
  return true;
}

}  // namespace

// Sealed: nonce, enciphered bytes, tag. The nonce is made from the content, so no two contents share one.
std::string Seal(std::string_view bytes, std::string_view key) {
  const std::string strong = Hmac(key, "encipher"), nonce = Hmac(Hmac(key, "nonce"), bytes).substr(0, kNonce);
  std::string sealed = nonce;
  sealed.resize(kNonce + bytes.size() + kTag);
  char* body = sealed.data() + kNonce;
  Cipher(true, strong, nonce, bytes, body, body + bytes.size());
  return sealed;
}

std::optional<std::string> Unseal(std::string_view sealed, std::string_view key) {
  if (sealed.size() < kNonce + kTag) return std::nullopt;
  const std::string_view body = sealed.substr(kNonce, sealed.size() - kNonce - kTag);
  std::string bytes(body.size(), '\0'), tag(sealed.substr(sealed.size() - kTag));
  if (!Cipher(false, Hmac(key, "encipher"), sealed.substr(0, kNonce), body, bytes.data(), tag.data()))
    return std::nullopt;
  return bytes;
}

}  // namespace platform
