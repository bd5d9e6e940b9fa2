import { PICTURES as engine_guides } from './engine_guides/pictures';
import { PICTURES as gapp } from './gapp/pictures';
import { PICTURES as ginstall } from './ginstall/pictures';
import { PICTURES as gseat } from './gseat/pictures';
import type { Picture } from './picture';

/** The pictures of each manual, by the manual's folder. */
export const PICTURE_TABLES: Record<string, Record<string, Picture>> = { ginstall, gapp, gseat, engine_guides };

/** The pictures of all manuals, by the name of their file. A picture may stand in several chapters. */
export const PICTURES: Record<string, Picture> = Object.assign({}, ...Object.values(PICTURE_TABLES));
