export function installPrograms(...names: string[]): void;
