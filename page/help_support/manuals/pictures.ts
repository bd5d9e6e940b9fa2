import { PICTURES as engine_guides } from './engine_guides/pictures';
import { PICTURES as gapp } from './gapp/pictures';
import { PICTURES as ginstall } from './ginstall/pictures';
import { PICTURES as gseat } from './gseat/pictures';
import type { Picture } from './picture';

/** By the folder of the manual. */
export const PICTURE_TABLES: Record<string, Record<string, Picture>> = { ginstall, gapp, gseat, engine_guides };

/** Of all manuals, by the name of the file. One may stand in several chapters. */
export const PICTURES: Record<string, Picture> = Object.assign({}, ...Object.values(PICTURE_TABLES));
