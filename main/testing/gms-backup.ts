// A small GMS.NET backup: one firm with two years, and one without a usable tax number.
import { zipSync } from 'fflate';

/**
 * Values go into the XML as they stand, so a text has to bring its own entities, as `Ada &amp;
 * Ortaklar&#305;` does.
 */
type Row = Record<string, string | number>;

const table = (rows: readonly Row[]) =>
  `\uFEFF<?xml version="1.0"?><Veri><xs:schema id="Veri"><xs:element name="Satir"/></xs:schema>${rows
    .map(
      (row) =>
        `<Satir>${Object.entries(row)
          .map(([name, value]) => `<${name}>${value}</${name}>`)
          .join('\n')}</Satir>`,
    )
    .join('')}</Veri>`;

/**
 * Texts become UTF-8 bytes and buffers keep their content, so one archive can mix both.
 */
export const zipBytes = (files: Readonly<Record<string, string | Buffer>>): Buffer =>
  Buffer.from(
    zipSync(Object.fromEntries(Object.entries(files).map(([name, content]) => [name, Buffer.from(content)]))),
  );

/** Voucher, account, debit, credit. */
const LINES = [
  [2, 'B', 1250.75, 0],
  [2, 'D', 0, 1250.75],
  [1, 'A', 9000, 0],
  [1, 'C', 0, 9000],
  [3, 'D', 1250.75, 0],
  [3, 'C', 0, 1250.75],
] as const;

/**
 * `taken` must come without a fraction or an offset, since both are appended here:
 * `2026-02-03T10:20:30` becomes `2026-02-03T10:20:30.5+03:00`.
 */
const firm = (taken: string, [id, name, DONEM_YIL]: (typeof YEARS)[number]) => ({
  FIRMA_ID: id,
  FIRMA_AD: name,
  FIRMA_VERITABANI_AD: `GMS${id}`,
  DONEM_YIL,
  TARIH: `${taken}.5+03:00`,
});

/** The second firm with the first one's tax number and books. */
const asTwin = (files: Readonly<Record<string, string>>) =>
  Object.fromEntries(
    Object.entries(files).flatMap(([name, content]) =>
      name.startsWith('GMSA') ? [[name.replace('GMSA', 'GMSB').replace('F1', 'F2'), content]] : [],
    ),
  );

/**
 * One entry for each firm and year, so firm A stands here twice. Its 1899 has no files of its own,
 * while its files for 2024 have no entry here.
 */
const YEARS = [
  ['A', 'ADA', 2025],
  ['A', 'ADA', 1899],
  ['B', 'BORA', 2025],
] as const;

/** The lines of 2024 have their amounts under a name that isn't known. */
export function gmsBackupBytes({
  twins = false,
  taken = '2026-02-03T10:20:30',
  lines = Number.POSITIVE_INFINITY,
} = {}): Buffer {
  // `lines` cuts the list of 2025 from its end, and infinity keeps it whole. All six lines
  // balance: vouchers 1, 2 and 3 have 9000, 1250.75 and 1250.75 on both sides. With `lines` at 5
  // the last credit is gone and voucher 3 has only its debit. The lines name their accounts in
  // capitals while the chart of accounts has small letters, so the two match only if case is
  // ignored.
  const files = {
    'YedekBilgiV2.xml': table(YEARS.map((year) => firm(taken, year))),
    'GMSA_F1_T_BIL_FIRMA_DETAY.xml': table([
      { UNVAN: 'Ada &amp; Ortaklar&#305;', VERGI_KIMLIK_NO: '123 456 7890' },
    ]),
    'GMSB_F2_T_BIL_FIRMA_DETAY.xml': table([{ UNVAN: 'Bora', VERGI_KIMLIK_NO: '123456789' }]),
    'GMSA_F1_T_MUH_FIS_TIP.xml': table([
      { ID: 7, KOD: 'A', ACIKLAMA: 'Açılış Fişi' },
      { ID: 8, KOD: 'K', ACIKLAMA: 'KAPANIŞ FİŞİ' },
    ]),
    'GMSA_F1_T_MUH_HESAP_PLANI.xml': table(
      Object.entries({ a: '100', b: '120', c: '500', d: '600' }).map(([ID, KOD]) => ({
        ID,
        KOD,
        HESAP_ADI: `Hesap ${ID}`,
      })),
    ),
    'GMSA_25_F1_2025_T_MUH_FIS.xml': table([
      { ID: 1, TARIH: '2025-01-01T00:00:00+03:00', FIS_TIP_ID: 7 },
      { ID: 2, TARIH: '2025-06-15T00:00:00+03:00' },
      { ID: 3, TARIH: '2025-12-31T00:00:00+03:00', FIS_TIP_ID: 8 },
    ]),
    'GMSA_25_F1_2025_T_MUH_FIS_DETAY.xml': table(
      LINES.slice(0, lines).map(([FIS_ID, HESAP_ID, BORC, ALACAK]) => ({ FIS_ID, HESAP_ID, BORC, ALACAK })),
    ),
    'GMSA_24_F1_2024_T_MUH_FIS.xml': table([{ ID: 1, TARIH: '2024-01-01T00:00:00' }]),
    'GMSA_24_F1_2024_T_MUH_FIS_DETAY.xml': table([{ FIS_ID: 1, HESAP_ID: 'a', MEBLAG: 5 }]),
  };
  // The twin's files come last, so its `GMSB_F2_T_BIL_FIRMA_DETAY.xml` replaces the one with the
  // nine-digit number. Without `twins` the spread of `false` adds nothing.
  return zipBytes({ ...files, ...(twins && asTwin(files)) });
}
