/** While the page holds work that would be lost, a reload, a close and a quit ask first. */
export function askBeforeLeaving(holdsUnsavedWork: () => boolean): void {
  addEventListener('beforeunload', (event) => {
    if (holdsUnsavedWork()) event.preventDefault();
  });
}
