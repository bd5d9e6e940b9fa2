/** Opens Home; a fault in the navigation itself must not stop the features that start after it. */
function home(): void {
  try {
    window.go('home');
  } catch (error) {
    console.error('[boot] Home failed', error);
  }
}

/** Whatever fails, at once or in a later continuation, ends in Home. */
function orHome(step: () => void): () => void {
  return () => {
    try {
      step();
    } catch (error) {
      console.error('[boot] step failed', error);
      home();
    }
  };
}

/** Terms, then profile, then Home. Each operation of the account component is used only when it is offered. */
export function boot(): void {
  const profileStep = orHome(() => {
    if (window.ULVR?.ensureProfile) window.ULVR.ensureProfile(home);
    else home();
  });
  orHome(() => {
    const account = window.ULVR;
    const accepted = account?.eulaAccepted ? account.eulaAccepted() : true;
    if (accepted) profileStep();
    else if (account?.showEULA) account.showEULA(profileStep);
    else home();
  })();
}
