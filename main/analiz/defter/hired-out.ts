// Whether a client hires things out: a list of dresses, loudspeakers or their customers has a "Kira", too, and no rent of real estate.
import { SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import type { ListChoice } from '#shared/analiz/defter/import/headings/chosen-columns.ts';
import type { Db } from '../../db/connection.ts';
import { listAnswersOf } from '../../db/stores/analiz/books.ts';

const RENT = /^kira(?:si)?(?: (?:bedel|ucret|tutar|gelir)i?)?$/;
/** Whoever lets real estate names his tenants or where they live. */
const OF_PREMISES =
  /\b(?:kiraci|daire|konut|mesken|ev|villa|dukkan|is ?yeri|ofis|depo|magaza|bina|blok|kat|apartman|site|arsa|tarla|tasinmaz|gayrimenkul|mulk|adres|semt|ilce|mahalle|sokak|aidat|depozito|stopaj)/;
/** What any list has beside its rents. */
const OF_ANY =
  /^(?:tarih|gun|ay|yil|donem|vade|sira|no|ad|isim|unvan|kim|aciklama|not|odeme|odenen|alinan|tahsil|kalan|borc|toplam|tutar|banka|durum|kdv|net|brut|gelir|gider|masraf)/;

export const hiresThingsOut = (db: Db, companyId: string): boolean =>
  listAnswersOf(db, companyId).some(({ list, choiceJson }) => {
    const { kind } = (JSON.parse(choiceJson ?? 'null') ?? {}) as Partial<ListChoice>;
    // Of a landlord's list nobody has to say that it is income.
    if (!kind || !SALES_KINDS.includes(kind)) return false;
    const headings = list.split(' | ').slice(1);
    const others = headings.filter((heading) => !RENT.test(heading) && !OF_ANY.test(heading));
    return (
      others.length > 0 &&
      others.length < headings.length &&
      headings.some((heading) => RENT.test(heading)) &&
      !headings.some((heading) => OF_PREMISES.test(heading))
    );
  });
