/** Ends as the given process ends, and takes it along. */
export function follow(child) {
  process.on('SIGINT', () => {}); // Ctrl+C reaches the child too, which may need a moment.
  process.on('SIGTERM', () => child.kill());
  child.on('exit', (code) => process.exit(code ?? 1));
}
