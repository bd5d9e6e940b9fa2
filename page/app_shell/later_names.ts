/** Page-wide functions of features that are not built yet. Their own folder declares them when it comes. */
declare global {
  var cmpRender: (() => void) | undefined;
  var askMeClose: (() => void) | undefined;
  var helpGoHome: (() => void) | undefined;
}

export {};
