// Where a copy keeps its firm card, its vouchers, its single-entry books and its employees.
import { defined } from '../../money/defined.ts';
import { type CatalogueTable, isSensitiveColumn, katla } from '../catalogue.ts';

const candidates = <Names>(names: Names) =>
  defined(
    names,
    'Zirve veri tabanındaki olası adlar; programın sürümüne göre değişebilir ve doğrulanmalıdır.',
    '2026-10-18',
  );

/**
 * Within each list the earlier name is preferred. These names must match the whole column name
 * once both are folded, unlike the payroll patterns below, which may also match a part.
 */
export const ZIRVE_KART_ADAYLARI = candidates(
  ['FirmalarListesi', 'sirketbilgileri', 'bilgifirma'].map((table) => ({
    table,
    name: ['Unvan', 'Firmaunvani', 'Adi'],
    taxNo: ['Vergino', 'Vkn', 'Vergikimlikno'],
    identityNo: ['TcKimlikNo', 'TcKimlik', 'Tckn', 'TcNo'],
    code: ['FirmaKodu'],
    taxOffice: ['Vergidairesi'],
  })),
);
/**
 * The date and both amounts must be found in one table for it to count as the year's vouchers; the
 * chart of accounts is optional.
 */
export const ZIRVE_YIL_TABLOLARI = candidates({
  lines: {
    table: 'yevmiye',
    date: ['Fistar', 'Fistarihi', 'Tarih'],
    debit: ['Borclu', 'Borc'],
    credit: ['Alacakli', 'Alacak'],
  },
  accounts: { table: 'hesplan', code: ['Kod', 'Hesapkodu'] },
});
/**
 * Prefixes of table names, and the first that fits wins. "islem" must therefore stand before
 * "isl": otherwise a table of operations would be taken for a business book.
 */
export const BOOK_PROGRAM_TABLE_PATTERNS = candidates([
  'smk',
  'serbest',
  'isletme',
  // Their operations, in programs of every kind of books.
  'islem',
  'isl',
  'gelirtablosu',
  'gidertablosu',
]);
export const ZIRVE_BORDRO_TABLO_SOZCUKLERI = candidates(['personel', 'calisan', 'isci', 'bordro']);
/**
 * The order matters within each role: all patterns are first tried as whole names, then again, in
 * the same order, as parts of longer ones.
 */
export const ZIRVE_BORDRO_SUTUN_KALIPLARI = candidates({
  code: ['sicilno', 'personelkodu', 'personelno', 'kod'],
  name: ['adi', 'ad', 'adisoyadi', 'adsoyad', 'isim'],
  surname: ['soyadi', 'soyad', 'soyisim'],
  birthDate: ['dogumtarihi', 'dogumtar'],
  hireDate: ['isegiristarihi', 'isegiris', 'giristarihi', 'giristar'],
  exitDate: [
    'istencikistarihi',
    'istencikis',
    'cikistarihi',
    'cikistar',
    'istenayrilistarihi',
    'istenayrilis',
    'ayrilistarihi',
    'ayrilistar',
  ],
  disabled: ['engelli', 'ozurlu', 'sakat', 'engelderece', 'engeloran', 'ozurorani'],
});

export type TableName = Pick<CatalogueTable, 'schema' | 'table'>;
type Columns<Role extends string> = Record<Role, string | null>;
type Sized = TableName & Pick<CatalogueTable, 'rowEstimate'>;

export type KartPlani = Sized & Columns<'name' | 'taxNo' | 'identityNo' | 'code' | 'taxOffice'>;
export type BordroPlani = Sized & Columns<keyof typeof ZIRVE_BORDRO_SUTUN_KALIPLARI.value>;

/**
 * Exactly one of bordro and bordroNeden is set: either the chosen table or the reason to show for
 * its absence. A null column in a plan means that the role was not found, and the query still has
 * to supply its alias.
 */
export interface KatalogPlani {
  tabloSayisi: number;
  yasakSutunSayisi: number;
  kartlar: KartPlani[];
  yil: {
    lines: TableName & Record<'date' | 'debit' | 'credit', string>;
    accounts: (TableName & { code: string }) | null;
  } | null;
  defterTablolari: (Sized & { rol: 'serbest_meslek' | 'isletme' | 'belirsiz' })[];
  bordro: BordroPlani | null;
  bordroNeden: string | null;
}

/**
 * May give several tables, since the same name can stand in more than one schema.
 */
const named = (katalog: readonly CatalogueTable[], name: string) =>
  katalog.filter(({ table }) => katla(table) === katla(name));

function firstMatch(
  columns: readonly string[],
  patterns: readonly string[],
  fits: (column: string, pattern: string) => boolean,
) {
  // Patterns form the outer loop, so their order outranks that of the columns: of Tarih and
  // Fistar, the date of a voucher is Fistar even if Tarih comes first in the table.
  for (const pattern of patterns) {
    const found = columns.find((column) => fits(katla(column), katla(pattern)));
    if (found) return found;
  }
  return null;
}

const columnOf = (columns: readonly string[], names: readonly string[]) =>
  firstMatch(columns, names, (column, name) => column === name);

/** An employee's identity, insurance and account numbers, and his parents' names, are of no use here. */
const PERSONAL =
  /kimlik|tckn|tcno|^tc$|vatandas|vergino|pasaport|(?:ssk|sgk|sigorta|bagkur|emekli).*no$|iban|hesapno|baba|anne/;

/** Within a longer name "adi" and "ad" may name something else than a person. */
const OTHER_NAME =
  /soyad|soyisim|adres|kadro|adet|iade|departman|bolum|birim|isyeri|sirket|firma|sube|meslek|gorev|unvan|okul|banka|ilce|iladi|ulke/;
const WHOLE_NAME = /ad(?:i|ive|ve)?soyad/;
/**
 * The whole name is tested first because PersonelAdiSoyadi contains "soyad" and would otherwise be
 * refused as a surname.
 */
const isPersonsName = (column: string) => WHOLE_NAME.test(katla(column)) || !OTHER_NAME.test(katla(column));

/** What stands beside the day on which an employment began or ended. */
const isDay = (column: string) => !/neden|sebep|kod|aciklama|saat|bildirge|no$/.test(katla(column));

export const isPersonalColumn = (name: string): boolean =>
  isSensitiveColumn(name) || PERSONAL.test(katla(name));

/**
 * Personal columns are removed before the search, so a looser pattern can't reach them. A whole
 * match with any pattern beats a partial match with an earlier one: a column Kod is taken before
 * PrsSicilNo, although "sicilno" leads the list.
 */
export function kalipBul(columns: readonly string[], patterns: readonly string[]): string | null {
  const allowed = columns.filter((column) => !isPersonalColumn(column));
  return (
    columnOf(allowed, patterns) ??
    firstMatch(allowed, patterns, (column, pattern) => column.includes(pattern))
  );
}

export function bordroPlanla(
  katalog: readonly CatalogueTable[],
): Pick<KatalogPlani, 'bordro' | 'bordroNeden'> {
  const tables = katalog.filter(({ table }) =>
    ZIRVE_BORDRO_TABLO_SOZCUKLERI.value.some((word) => katla(table).includes(word)),
  );
  if (!tables.length) return { bordro: null, bordroNeden: 'Zirve verisinde bordro tablosu bulunamadı.' };
  const patterns = ZIRVE_BORDRO_SUTUN_KALIPLARI.value;
  // The row estimate weighs most, and the columns found add at most 4. They decide between empty
  // tables, tables of unknown size and close ones: 97 rows with all three columns give 101 and
  // beat 100 rows with none.
  const score = ({ rowEstimate, code, birthDate, exitDate }: BordroPlani) =>
    (rowEstimate ?? 0) + (code ? 2 : 0) + (birthDate ? 1 : 0) + (exitDate ? 1 : 0);
  const [best] = tables
    .map(({ columns, ...table }) => {
      // Both PersonelSoyadi and Bolumadi contain "adi", so columns that name something else are
      // taken out before the search.
      const name = kalipBul(columns.filter(isPersonsName), patterns.name);
      // IstenCikisNedeni contains "istencikis", which is tried before "cikistarihi"; unless it is
      // removed here, the reason for leaving would be chosen instead of the day in PrsCikisTarihi.
      const days = columns.filter(isDay);
      // One column may hold both names.
      const others = columns.filter((column) => column !== name);
      return {
        ...table,
        code: kalipBul(columns, patterns.code),
        name,
        surname: kalipBul(others, patterns.surname),
        birthDate: kalipBul(days, patterns.birthDate),
        hireDate: kalipBul(days, patterns.hireDate),
        exitDate: kalipBul(days, patterns.exitDate),
        disabled: kalipBul(columns, patterns.disabled),
      };
    })
    .filter(({ hireDate, code, name }) => hireDate && (code || name))
    .sort((a, b) => score(b) - score(a));
  if (best) return { bordro: best, bordroNeden: null };
  return {
    bordro: null,
    bordroNeden:
      'Zirve verisinde bordro tablosu bulunamadı: personel adlı tablolar var ama işe giriş tarihi ve çalışan kodu / adı sütunları eşlenemedi.',
  };
}

/**
 * Every table that fits is kept, not only the best, because the cards may be spread over several.
 * One with just a code or a tax office is dropped, since neither tells which firm it is.
 */
const cardsOf = (katalog: readonly CatalogueTable[]): KartPlani[] =>
  ZIRVE_KART_ADAYLARI.value
    .flatMap((names) =>
      named(katalog, names.table).map(({ columns, ...table }) => ({
        ...table,
        name: columnOf(columns, names.name),
        taxNo: columnOf(columns, names.taxNo),
        identityNo: columnOf(columns, names.identityNo),
        code: columnOf(columns, names.code),
        taxOffice: columnOf(columns, names.taxOffice),
      })),
    )
    .filter(({ name, taxNo, identityNo }) => name || taxNo || identityNo);

function yearOf(katalog: readonly CatalogueTable[]): KatalogPlani['yil'] {
  const names = ZIRVE_YIL_TABLOLARI.value;
  // A table that lacks one of the three columns is passed over, so a complete one of the same name
  // in another schema can still be found. The first complete one is used.
  const [lines] = named(katalog, names.lines.table).flatMap(({ schema, table, columns }) => {
    const date = columnOf(columns, names.lines.date);
    const debit = columnOf(columns, names.lines.debit);
    const credit = columnOf(columns, names.lines.credit);
    return date && debit && credit ? { schema, table, date, debit, credit } : [];
  });
  const [accounts = null] = named(katalog, names.accounts.table).flatMap(({ schema, table, columns }) => {
    const code = columnOf(columns, names.accounts.code);
    return code ? { schema, table, code } : [];
  });
  // Accounts without vouchers make no year, so they are dropped as well.
  return lines ? { lines, accounts } : null;
}

/**
 * Prefixes that are missing here, such as "islem" or "gelirtablosu", show only that books of some
 * kind exist; their tables get "belirsiz".
 */
const BOOK_ROLES: Readonly<Record<string, 'serbest_meslek' | 'isletme'>> = {
  smk: 'serbest_meslek',
  serbest: 'serbest_meslek',
  isl: 'isletme',
  isletme: 'isletme',
};

/**
 * The number of forbidden columns is only passed on. The caller has to count them, and the default
 * of 0 doesn't mean that the catalogue was searched for them.
 */
export const katalogPlanla = (katalog: readonly CatalogueTable[], yasakSutunSayisi = 0): KatalogPlani => ({
  tabloSayisi: katalog.length,
  yasakSutunSayisi,
  kartlar: cardsOf(katalog),
  yil: yearOf(katalog),
  defterTablolari: katalog.flatMap(({ schema, table, rowEstimate }) => {
    const prefix = BOOK_PROGRAM_TABLE_PATTERNS.value.find((start) => katla(table).startsWith(start));
    return prefix ? { schema, table, rowEstimate, rol: BOOK_ROLES[prefix] ?? 'belirsiz' } : [];
  }),
  ...bordroPlanla(katalog),
});
