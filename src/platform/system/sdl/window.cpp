#include "platform/system/window.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <stdexcept>
#include <unordered_map>
#include <utility>

#include "platform/draw/painter.h"
#include "platform/run/time.h"
#include "platform/system/device.h"

#include <SDL_syswm.h>  // last: X11 has macros for common words

namespace platform {

namespace {

constexpr float kWidest = 9.f / 16;                         // the width of the game by its height
constexpr int kMouse = 0, kFirstLane = 1, kFirstTouch = 5;  // numbers of fingers
constexpr SDL_Scancode kLaneKeys[] = {SDL_SCANCODE_D, SDL_SCANCODE_F, SDL_SCANCODE_J, SDL_SCANCODE_K};  // places

}  // namespace

std::string LaneKeyName(int lane) {
  if (SDL_HasScreenKeyboardSupport()) return "";
  const SDL_Scancode place = kLaneKeys[lane];
  const std::string name = SDL_GetKeyName(SDL_GetKeyFromScancode(place));
  return name.empty() ? SDL_GetScancodeName(place) : name;
}

namespace {

struct Free {
  void operator()(SDL_Window* window) const { SDL_DestroyWindow(window); }
  void operator()(SDL_Renderer* renderer) const { SDL_DestroyRenderer(renderer); }
  void operator()(SDL_Texture* texture) const { SDL_DestroyTexture(texture); }
};

// The graphics card's copy of a texture.
struct Copy {
  std::weak_ptr<Texture> of;
  std::unique_ptr<SDL_Texture, Free> texture;
  size_t changes = 0;
};

InputEvent::Kind KindOf(SDL_Keycode key) {
  using enum InputEvent::Kind;
  switch (key) {
    case SDLK_BACKSPACE: return Backspace;
    case SDLK_RETURN:
    case SDLK_KP_ENTER: return Enter;
    case SDLK_ESCAPE:
    case SDLK_AC_BACK: return Back;
    case SDLK_LEFT: return ArrowLeft;
    case SDLK_RIGHT: return ArrowRight;
    case SDLK_UP: return ArrowUp;
    case SDLK_DOWN: return ArrowDown;
    default: return Key;
  }
}

// Without a graphics card its library may reckon all pixels itself, at the cost of several cores. We know what has
// not changed.
bool IsImitated() {
  using GetString = const uint8_t* (*)(unsigned);
  constexpr unsigned kRenderer = 0x1F01;
  const auto get =
      SDL_GL_GetCurrentContext() ? reinterpret_cast<GetString>(SDL_GL_GetProcAddress("glGetString")) : nullptr;
  const auto* found = get ? reinterpret_cast<const char*>(get(kRenderer)) : nullptr;
  const std::string_view name = found ? found : "";
  return name.starts_with("llvmpipe") || name.starts_with("softpipe") || name.find("SwiftShader") != name.npos;
}

uint8_t Byte(float share) { return uint8_t(std::clamp(share, 0.f, 1.f) * 255 + 0.5f); }

}  // namespace

struct Window::Inside {
  std::unique_ptr<SDL_Window, Free> window;
  std::unique_ptr<SDL_Renderer, Free> renderer;  // none without a graphics card: then we paint
  Painter painter;
  bool exposed = true;  // the window has lost its picture
  bool paused = false;
  double late = 0;  // s: for how long the latest event of a key or the mouse lay there unread
  std::unordered_map<uint64_t, Copy> copies;
  std::vector<SDL_Vertex> vertices;
  std::vector<SDL_FingerID> touches;              // the index is the finger's number; 0: free
  std::array<std::optional<Vec2>, 4> lanes_down;  // where the fingers of held keys are

  // The game stands upright in the middle of a wide window.
  SDL_Rect Area() const {
    int width = 0, height = 0;
    if (renderer) SDL_GetRendererOutputSize(renderer.get(), &width, &height);
    else SDL_GetWindowSize(window.get(), &width, &height);
    const int used = std::min(width, int(std::lround(float(height) * kWidest)));
    return {(width - used) / 2, 0, used, height};
  }
  // Of a point in shares of the window, from the upper left.
  Vec2 Point(float x, float y) const {
    const SDL_Rect area = Area();
    return {x * float(area.w + 2 * area.x) - float(area.x), (1 - y) * float(area.h)};
  }
  Vec2 MousePoint(int x, int y) const {
    int width = 1, height = 1;
    SDL_GetWindowSize(window.get(), &width, &height);
    return Point((x + 0.5f) / width, (y + 0.5f) / height);
  }
  void Read(const SDL_Event& event, WindowEvents& events);
  void Pause(bool now, WindowEvents& events) {  // a window is also "restored" when it was merely large
    if (now != paused) (now ? events.paused : events.resumed) = true;
    paused = now;
  }
  void ReadKey(const SDL_KeyboardEvent& key, InputEvent& input, WindowEvents& events);
  SDL_Texture* Upload(const TexturePtr& texture);
  void Open(const char* title, Vec2 size, uint32_t flags);
  void PaintByCard(const DrawList& list, Color background);
  void PaintByHand(const DrawList& list, Color background);
};

void Window::Inside::Open(const char* title, Vec2 size, uint32_t flags) {
  window.reset(SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(size.x), int(size.y),
                                SDL_WINDOW_RESIZABLE | flags));
  if (window) SDL_SetWindowMinimumSize(window.get(), 270, 360);
}

Window::Window(const std::string& title, Vec2 size) : inside_(std::make_unique<Inside>()) {
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "0");
  const auto fail = [] { throw std::runtime_error(std::string("No window can be opened: ") + SDL_GetError()); };
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) fail();
  SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
  // Without a display the library would draw into memory, unseen, and the game would seem to hang.
  if (SDL_GetCurrentVideoDriver() == std::string_view("offscreen") && !SDL_getenv("SDL_VIDEODRIVER"))
    throw std::runtime_error("No window can be opened: there is no display. --headless runs without one");
  if (size == Vec2()) {
    SDL_Rect room{0, 0, 1080, 1920};
    SDL_GetDisplayUsableBounds(0, &room);
    size.y = std::min(1920.f, std::floor(room.h * 0.92f));
    size.x = std::round(size.y * 9 / 16);
  }
  inside_->Open(title.c_str(), size, SDL_WINDOW_ALLOW_HIGHDPI);
  if (!inside_->window) fail();
  inside_->renderer.reset(SDL_CreateRenderer(inside_->window.get(), -1, SDL_RENDERER_ACCELERATED));
  SDL_RendererInfo info{.name = "software", .max_texture_width = 16384};
  if (inside_->renderer && !IsImitated()) {
    SDL_GetRendererInfo(inside_->renderer.get(), &info);
  } else {
    inside_->renderer.reset();
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    inside_->Open(title.c_str(), size, 0);  // the renderer has made the old one its own
    if (!inside_->window) fail();
  }

  DeviceFacts& device = Device();
  const int display = std::max(0, SDL_GetWindowDisplayIndex(inside_->window.get()));
  SDL_DisplayMode mode{};
  if (SDL_GetCurrentDisplayMode(display, &mode) == 0 && mode.refresh_rate > 0) device.refresh_rate = mode.refresh_rate;
  SDL_GetDisplayDPI(display, &device.dpi, nullptr, nullptr);
  if (info.name) device.graphics_type = info.name;
  device.max_texture_size = info.max_texture_width;
}

Window::~Window() {
  inside_.reset();
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

Vec2 Window::Size() const {
  const SDL_Rect area = inside_->Area();
  return {float(area.w), float(area.h)};
}

// --- events ---

// The library stamps events when it reads them, and it reads none while a frame is made. X says when a key or the mouse
// was touched, in ms of the machine's clock, unless the screen is that of another machine.
static double LateBy(const SDL_SysWMmsg& message) {
#ifdef SDL_VIDEO_DRIVER_X11
  const XEvent& event = message.msg.x11.event;
  if (message.subsystem != SDL_SYSWM_X11 || event.type < KeyPress || event.type > MotionNotify) return 0;
  using namespace std::chrono;
  const auto now = duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
  const uint32_t late = uint32_t(now) - uint32_t(event.xkey.time);
  if (late < 5000) return late / 1000.;
#endif
  return 0;
}

WindowEvents Window::Wait(double until) {
  WindowEvents events;
  SDL_Event event;
  for (;;) {
    while (SDL_PollEvent(&event)) inside_->Read(event, events);
    const double left = until - MachineTime();
    if (left <= 0 || events.quit) return events;
    if (left < 0.001) SDL_Delay(0);
    else if (SDL_WaitEventTimeout(&event, int(left * 1000))) inside_->Read(event, events);
  }
}

void Window::Inside::Read(const SDL_Event& event, WindowEvents& events) {
  using enum InputEvent::Kind;
  InputEvent input;
  input.time = MachineTime() - (SDL_GetTicks() - event.common.timestamp) / 1000.;
  if (event.type >= SDL_KEYDOWN && event.type <= SDL_MOUSEWHEEL) input.time -= late;
  const auto add = [&](InputEvent::Kind kind, int finger, Vec2 point) {
    input.kind = kind;
    input.finger = finger;
    input.point = point;
    events.input.push_back(input);
  };
  switch (event.type) {
    case SDL_SYSWMEVENT: late = LateBy(*event.syswm.msg); break;  // the events that it means come next
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      if (event.button.button == SDL_BUTTON_LEFT)
        add(event.type == SDL_MOUSEBUTTONDOWN ? Down : Up, kMouse, MousePoint(event.button.x, event.button.y));
      break;
    case SDL_MOUSEMOTION:
      if (event.motion.state & SDL_BUTTON_LMASK) add(Move, kMouse, MousePoint(event.motion.x, event.motion.y));
      break;
    case SDL_MOUSEWHEEL:
      events.wheel = events.wheel + Vec2{event.wheel.preciseX, -event.wheel.preciseY};
      events.wheel_point = MousePoint(event.wheel.mouseX, event.wheel.mouseY);
      break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: {
      const SDL_FingerID id = event.tfinger.fingerId + 1;
      auto touch = std::find(touches.begin(), touches.end(), id);
      if (touch == touches.end()) {
        if (event.type != SDL_FINGERDOWN) break;
        touch = std::find(touches.begin(), touches.end(), 0);
        if (touch == touches.end()) touch = touches.insert(touch, 0);
        *touch = id;
      }
      InputEvent::Kind kind = Move;
      if (event.type == SDL_FINGERDOWN) kind = Down;
      if (event.type == SDL_FINGERUP) kind = Up;
      add(kind, kFirstTouch + int(touch - touches.begin()), Point(event.tfinger.x, event.tfinger.y));
      if (kind == Up) *touch = 0;
      break;
    }
    case SDL_KEYDOWN:
    case SDL_KEYUP: ReadKey(event.key, input, events); break;
    case SDL_TEXTINPUT:
      input.text = event.text.text;
      add(Text, 0, {});
      break;
    case SDL_WINDOWEVENT:
      if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) Pause(true, events);
      if (event.window.event == SDL_WINDOWEVENT_RESTORED) Pause(false, events);
      if (event.window.event == SDL_WINDOWEVENT_EXPOSED || event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
        exposed = true;
      if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) events.focus_lost = true;
      break;
    case SDL_APP_DIDENTERBACKGROUND: Pause(true, events); break;
    case SDL_APP_DIDENTERFOREGROUND: Pause(false, events); break;
    case SDL_RENDER_TARGETS_RESET:
    case SDL_RENDER_DEVICE_RESET: copies.clear(); break;
    case SDL_QUIT: events.quit = true; break;
    default: break;
  }
}

void Window::Inside::ReadKey(const SDL_KeyboardEvent& key, InputEvent& input, WindowEvents& events) {
  using enum InputEvent::Kind;
  const bool down = key.type == SDL_KEYDOWN;
  const auto lane = size_t(std::find(std::begin(kLaneKeys), std::end(kLaneKeys), key.keysym.scancode) - kLaneKeys);
  if (lane < std::size(kLaneKeys)) {
    auto& held = lanes_down[lane];
    const auto point = held || !down ? held : LanePoint(int(lane));
    if (point && held.has_value() != down) {
      input.kind = down ? Down : Up;
      input.finger = kFirstLane + int(lane);
      input.point = *point;
      held = down ? point : std::nullopt;
      events.input.push_back(input);
    }
    if (point) return;
  }
  if (!down) return;
  input.kind = KindOf(key.keysym.sym);
  if (key.keysym.sym == SDLK_v && key.keysym.mod & KMOD_CTRL) {
    input.kind = Text;
    input.text = Clipboard();
  }
  if (!key.repeat || input.kind == Backspace) events.input.push_back(input);
}

// --- painting ---

SDL_Texture* Window::Inside::Upload(const TexturePtr& texture) {
  Copy& copy = copies[texture->Id()];
  const auto write = [&](const Texture::Area& area) {
    const SDL_Rect rect{area.x, area.y, area.w, area.h};
    const uint8_t* first = &texture->Pixels()[(size_t(area.y) * texture->Width() + area.x) * 4];
    SDL_UpdateTexture(copy.texture.get(), &rect, first, texture->Width() * 4);
  };
  const auto& changes = texture->Changes();
  if (!copy.texture) {
    static const SDL_BlendMode blend =
        SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD,
                                   SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
    copy.of = texture;
    copy.texture.reset(SDL_CreateTexture(renderer.get(), SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC,
                                         texture->Width(), texture->Height()));
    if (!copy.texture) return nullptr;
    SDL_SetTextureBlendMode(copy.texture.get(), blend);
    SDL_SetTextureScaleMode(copy.texture.get(), SDL_ScaleModeLinear);
    write({0, 0, texture->Width(), texture->Height()});
  } else {
    for (size_t i = copy.changes; i < changes.size(); ++i) write(changes[i]);
  }
  copy.changes = changes.size();
  return copy.texture.get();
}

void Window::Inside::PaintByCard(const DrawList& list, Color background) {
  SDL_SetRenderDrawColor(renderer.get(), Byte(background.r), Byte(background.g), Byte(background.b), 255);
  SDL_RenderClear(renderer.get());
  const SDL_Rect area = Area();
  SDL_RenderSetViewport(renderer.get(), &area);
  const float height = list.Screen().y;
  vertices.clear();
  for (const Vertex& v : list.Vertices())
    vertices.push_back(
        {{v.position.x, height - v.position.y},
         {Byte(v.color.r * v.color.a), Byte(v.color.g * v.color.a), Byte(v.color.b * v.color.a), Byte(v.color.a)},
         {v.uv.x, v.uv.y}});
  for (const Batch& batch : list.Batches()) {
    SDL_Texture* texture = batch.texture->Destroyed() ? nullptr : Upload(batch.texture);
    if (!texture) continue;
    const int left = int(std::lround(batch.clip.x)), top = int(std::lround(height - batch.clip.Top()));
    const SDL_Rect clip{left, top, int(std::lround(batch.clip.Right())) - left,
                        int(std::lround(height - batch.clip.y)) - top};
    SDL_RenderSetClipRect(renderer.get(), &clip);
    SDL_RenderGeometry(renderer.get(), texture, &vertices[batch.vertices], int(batch.vertex_count),
                       &list.Corners()[batch.corners], int(batch.corner_count));
  }
  SDL_RenderSetClipRect(renderer.get(), nullptr);
  std::erase_if(copies, [](const auto& copy) {
    const auto texture = copy.second.of.lock();
    return !texture || texture->Destroyed();
  });
  SDL_RenderPresent(renderer.get());
}

void Window::Inside::PaintByHand(const DrawList& list, Color background) {
  SDL_Surface* surface = SDL_GetWindowSurface(window.get());
  const SDL_Rect area = Area();
  const int width = int(list.Screen().x), height = int(list.Screen().y);
  if (!surface || area.x + width > surface->w || height > surface->h) return;  // it is just getting another size
  const auto& changed = painter.Paint(list, background.WithAlpha(1));
  std::vector<SDL_Rect> parts;
  for (const Texture::Area& part : changed) parts.push_back({part.x, part.y, part.w, part.h});
  const bool whole = std::exchange(exposed, false);
  if (whole) {
    SDL_FillRect(surface, nullptr,
                 SDL_MapRGB(surface->format, Byte(background.r), Byte(background.g), Byte(background.b)));
    parts.assign(1, {0, 0, width, height});
  }
  for (SDL_Rect& part : parts) {
    const uint8_t* from = &painter.Pixels()[(size_t(part.y) * width + part.x) * 4];
    part.x += area.x;
    auto* to =
        static_cast<uint8_t*>(surface->pixels) + part.y * surface->pitch + part.x * surface->format->BytesPerPixel;
    SDL_ConvertPixels(part.w, part.h, SDL_PIXELFORMAT_RGBA32, from, width * 4, surface->format->format, to,
                      surface->pitch);
  }
  if (whole) SDL_UpdateWindowSurface(window.get());
  else if (!parts.empty()) SDL_UpdateWindowSurfaceRects(window.get(), parts.data(), int(parts.size()));
}

void Window::Present(const DrawList& list, Color background) {
  inside_->renderer ? inside_->PaintByCard(list, background) : inside_->PaintByHand(list, background);
}

}  // namespace platform
