/** A button that works cannot be pressed again, until the returned function is called. */
export function holdButton(button: HTMLButtonElement): () => void {
  const hadFocus = document.activeElement === button;
  button.disabled = true;
  button.ariaBusy = 'true';
  return () => {
    button.disabled = false;
    button.ariaBusy = null;
    if (hadFocus && document.activeElement === document.body) button.focus({ preventScroll: true });
  };
}
