let tell = () => {};
let opened = Promise.resolve();

/** Nobody has asked for the page: it comes with the computer, or again after it had died. */
export function awaitUser(): void {
  opened = new Promise((resolve) => {
    tell = resolve;
  });
}

/** The user opens the window, or brings it forward. */
export const userOpens = (): void => tell();

export const openedByUser = (): Promise<void> => opened;
