import type { MevzuatTuru } from '../kayit/kinds.ts';

/** Documents that are cited by their number; where two bear the same one, the first kind is meant. */
export const NUMARALI_TURLER: readonly MevzuatTuru[] = ['kanun', 'khk', 'cbk', 'tuzuk', 'cb_karari'];

/** In these an article without a document's name is their own; "Kanunun" in a communiqué is another text. */
export const KENDI_ATIF_TURLERI: readonly MevzuatTuru[] = ['kanun', 'khk', 'cbk'];
