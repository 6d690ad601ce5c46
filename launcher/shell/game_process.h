// A program that the launcher starts and that ends with it.
#pragma once

#include <cstdint>
#include <string>

namespace launcher {

class GameProcess {
 public:
  GameProcess() = default;
  ~GameProcess() { Close(); }
  GameProcess(const GameProcess&) = delete;
  GameProcess& operator=(const GameProcess&) = delete;

  // In the program's own folder. `arguments` is empty or begins with a blank. Failure has been shown to the player.
  bool Start(const std::wstring& program, const std::wstring& arguments);
  // The same without a word to the player: 0, or Windows' error. A hidden program has no console window.
  uint32_t TryStart(const std::wstring& program, const std::wstring& arguments, bool hidden);
  // What the program starts from now on doesn't end with it.
  void LetItsProgramsLive() const;
  // Lets go of the program. It and whatever it started end.
  void Close();

  uint32_t id() const { return id_; }
  void* handle() const { return process_; }
  bool HasEnded() const;  // also when none was started
  uint32_t ExitCode() const;
  // A real window of its own is on screen; tool windows and dialogs of others don't count.
  bool HasWindow() const;
  void WaitForEnd() const;

 private:
  void* process_ = nullptr;
  void* job_ = nullptr;  // ends all that is in it when it is closed
  uint32_t id_ = 0;
};

}  // namespace launcher
