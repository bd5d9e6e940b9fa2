/** Calls `use` whenever somebody uses an element, or the whole page: with a mouse, a finger or the keyboard. */
export function followUse(place: EventTarget, use: () => void): void {
  place.addEventListener('pointerdown', use);
  place.addEventListener('keydown', use);
  // Browsers also send this event when content moves under a resting pointer, then with a movement of 0.
  place.addEventListener('pointermove', (event) => {
    const { movementX, movementY } = event as PointerEvent;
    if (movementX || movementY) use();
  });
  // "wheel" instead of "scroll", since the browser itself scrolls when content is added above.
  place.addEventListener('wheel', use, { passive: true });
}
