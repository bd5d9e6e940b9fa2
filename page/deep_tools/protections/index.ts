export function startProtections(): void {}
