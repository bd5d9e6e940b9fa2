/** Ends in Home, whatever fails on the way. */
export function boot(): void {
  window.go('home');
}
