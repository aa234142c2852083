#pragma once

namespace VesperinYsra {

/// Real time that passes while it runs.
class Stopwatch {
 public:
  void Start();
  void Stop();
  void Reset();    ///< stopped and at zero
  void Restart();  ///< running from zero
  bool IsRunning() const { return running; }
  double Seconds() const;

 private:
  bool running = false;
  double startedAt = 0;
  double before = 0;  ///< what earlier runs counted
};

}  // namespace VesperinYsra
