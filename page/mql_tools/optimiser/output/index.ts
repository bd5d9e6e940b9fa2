export function startOutput(): void {}
