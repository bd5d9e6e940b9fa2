/** What listeners get: as in Electron, they may keep the usual thing from happening. */
export const emitted = <More extends object>(more?: More) => {
  const event = {
    ...(more as More),
    defaultPrevented: false,
    preventDefault: () => {
      event.defaultPrevented = true;
    },
  };
  return event;
};
