import { publish } from '../../base/publish';

declare global {
  interface PageNames {
    /** Draws the Blueprint anew for the source that has just been confirmed. */
    refreshBlueprintDisplay: () => void;
  }
}

function refreshBlueprintDisplay(): void {}

/** Shows that an engine's settings are changed on its own page, and hides what would write them. */
export function bpEngineGate(): void {}

export function startBlueprint(): void {
  publish({ refreshBlueprintDisplay });
}
