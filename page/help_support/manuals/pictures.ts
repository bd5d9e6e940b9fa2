import { PICTURES as ginstall } from './ginstall/pictures';
import type { Picture } from './picture';

/** The pictures of all manuals, by the name of their file. One may stand in several chapters. */
export const PICTURES: Record<string, Picture> = { ...ginstall };
