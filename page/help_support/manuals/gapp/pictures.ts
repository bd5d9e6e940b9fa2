import type { Picture } from '../picture';

export const PICTURES: Record<string, Picture> = {};
