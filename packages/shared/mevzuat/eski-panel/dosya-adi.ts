// What the file names of the former legislation panel tell.
import { foldChars } from '../../text/folding.ts';
import type { MevzuatTuru } from '../kayit/kinds.ts';

export interface YolParcalari {
  dizin: string;
  ad: string;
  stem: string;
  /** In lower case, without the dot. */
  uzanti: string;
}

/** With forward slashes and without a beginning "./" or "/". */
export const duzYol = (yol: string): string => yol.replaceAll('\\', '/').replace(/^\.?\//, '');

export function bolumle(yol: string): YolParcalari {
  const plain = duzYol(yol);
  const slash = plain.lastIndexOf('/');
  const ad = plain.slice(slash + 1);
  const dot = ad.lastIndexOf('.');
  return {
    dizin: plain.slice(0, Math.max(0, slash)),
    ad,
    // ".gizli" has no extension.
    stem: dot > 0 ? ad.slice(0, dot) : ad,
    uzanti: dot > 0 ? ad.slice(dot + 1).toLowerCase() : '',
  };
}

/** The legislation portal's codes of the kinds. */
const MEVZUAT_KODU_TURU: Readonly<Record<string, MevzuatTuru>> = {
  1: 'kanun',
  2: 'tuzuk',
  4: 'khk',
  7: 'yonetmelik',
  9: 'teblig',
  19: 'cbk',
  20: 'cb_karari',
  21: 'yonetmelik',
  22: 'genelge',
};

/** The first that fits counts. The tax laws go by their initials. */
const TUR_ONEKLERI: readonly (readonly [RegExp, MevzuatTuru])[] = [
  [/^khk/, 'khk'],
  [/^(?:cb_?karar|karar)/, 'cb_karari'],
  [/^(?:cbk|cb_kararname)/, 'cbk'],
  // "vuk_sirkuler_130" is no law: these words tell the kind wherever they stand.
  [/(?:^|_)tuzu[kg]/, 'tuzuk'],
  [/(?:^|_)(?:yonetmeli[kg]|yon_)/, 'yonetmelik'],
  [/(?:^|_)teblig/, 'teblig'],
  [/(?:^|_)(?:genelge|sirkuler)/, 'genelge'],
  [/(?:^|_)ozelge/, 'ozelge'],
  [/^(?:kanun|gvk|kvk|vuk|kdvk?|otvk?|mtvk?|dvk|hk|vivk|aatuhk|sgk|ssgss|is|ttk|tbk)(?=_|\d|$)/, 'kanun'],
];

export interface AdIpuclari {
  tur: MevzuatTuru | null;
  numara: string | null;
}

export function ipuclari(stem: string): AdIpuclari {
  const folded = foldChars(stem);
  const [, code = '', portalNo] = /^mevzuat_(\d+)_\d+_(\d+)$/.exec(folded) ?? [];
  if (portalNo) return { tur: MEVZUAT_KODU_TURU[code] ?? null, numara: portalNo };
  const [, year, serial] = /^teblig_(\d{4})_(\d+)/.exec(folded) ?? [];
  return {
    tur: TUR_ONEKLERI.find(([pattern]) => pattern.test(folded))?.[1] ?? null,
    numara: year ? `${year}/${serial}` : (/^[a-z]+_(?:[a-z]+_)?(\d+)/.exec(folded)?.[1] ?? null),
  };
}

/** Takes the day of a dated copy off its name: "gvk_193_20240131". */
export function arsivTarihi(stem: string): { taban: string; tarih: string | null } {
  const [, taban, year, month = '', day = ''] = /^(.+)_(\d{4})(\d{2})(\d{2})$/.exec(stem) ?? [];
  const isDay = month >= '01' && month <= '12' && day >= '01' && day <= '31';
  return taban && isDay ? { taban, tarih: `${year}-${month}-${day}` } : { taban: stem, tarih: null };
}
