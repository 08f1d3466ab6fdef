// An accounting program keeps one database for each firm and year; their names tell which is whose.
import { z } from 'zod';
import type { AccountingProgram } from '../programs.ts';
import { databaseInName } from '../yedek/base-name.ts';

/**
 * The year must close the name, and the part before it takes as much as it can: "F01_2023_2024" is
 * company "F01_2023" in year 2024.
 */
export const DATABASE_NAME_RULES = {
  shared: [
    { name: 'zirvegenel', label: 'Zirve ortak veri tabanı' },
    { name: 'GMSNETORTAK', label: 'GMS.NET ortak veri tabanı' },
  ],
  generalSuffix: '_GENEL',
  yearPattern: /^(.+)_((?:19|20)\d\d)$/,
};

/**
 * `company` is set for "genel" and "yil", `year` for "yil" alone. Databases of kind "ortak" and
 * "genel" can't be selected.
 */
export const parsedDatabaseNameSchema = z.object({
  name: z.string(),
  company: z.string().nullable(),
  year: z.int().nullable(),
  kind: z.enum(['ortak', 'genel', 'yil', 'bilinmiyor']),
  selectable: z.boolean(),
  label: z.string(),
});
export type ParsedDatabaseName = z.output<typeof parsedDatabaseNameSchema>;

export const firmGroupSchema = z.object({
  key: z.string(),
  code: z.string(),
  /** The newest first. */
  years: z.array(z.object({ year: z.int().nullable(), database: z.string() })),
  generalDatabase: z.string().nullable(),
  /** "tek": one database whose name fits no pattern. */
  kind: z.enum(['firma', 'tek']),
});
export type FirmGroup = z.output<typeof firmGroupSchema>;

/**
 * Null, undefined and blank text are all equal to each other, so a caller that must tell a missing
 * name apart has to check for it first.
 */
export const sameText = (a: string | null | undefined, b: string | null | undefined): boolean =>
  (a ?? '').trim().toUpperCase() === (b ?? '').trim().toUpperCase();

/** A firm-year's source bears its year in its name; the day of its backup isn't it. */
export const yearsNamed = (name: string): number[] =>
  (databaseInName(name).match(/(?<!\d)20\d\d(?!\d)/g) ?? []).map(Number);

/**
 * Unlike `yearPattern`, this accepts a year anywhere in the name, and a name with two years
 * matches both.
 */
export const namesYear = (name: string, year: number): boolean => yearsNamed(name).includes(year);

/**
 * The fixed shared names are tested first, then the general suffix, then the year. A name that
 * fits none stays selectable, because its contents may still be a firm's books.
 */
export function parseAccountingDatabaseName(
  given: string,
  program: AccountingProgram | null = null,
): ParsedDatabaseName {
  const { shared, generalSuffix, yearPattern } = DATABASE_NAME_RULES;
  const name = given.trim();
  const closed = { name, company: null, year: null, selectable: false };
  const common = shared.find((database) => sameText(database.name, name));
  if (common) return { ...closed, kind: 'ortak', label: `${name} · ${common.label} (seçilmez)` };
  // The length check leaves a bare "_GENEL" to the later tests, as its company would be empty.
  if (name.length > generalSuffix.length && name.toUpperCase().endsWith(generalSuffix)) {
    const company = name.slice(0, -generalSuffix.length);
    return { ...closed, company, kind: 'genel', label: `${company} firması · yıl bağımsız (seçilmez)` };
  }
  const [, company, year] = yearPattern.exec(name) ?? [];
  if (company)
    return {
      name,
      company,
      year: Number(year),
      kind: 'yil',
      selectable: true,
      label: `${company} firması · ${year} yılı`,
    };
  // `program` changes the wording here and nothing else in the result.
  const label =
    program === 'zirve'
      ? `${name} · ad Zirve kalıbına (FIRMA_YIL) uymuyor; içeriği keşifte görülür`
      : `${name} · ad kalıbı tanınmadı (içeriği keşifte görülür)`;
  return { ...closed, kind: 'bilinmiyor', selectable: true, label };
}

/**
 * Gathers the databases of a firm: "F01_2023", "F01_2024" and "F01_GENEL" give one firm with the
 * years 2024 and 2023 and its general database. That database is also listed as unavailable, since
 * it can't be selected.
 */
export function groupAccountingDatabases(names: readonly ParsedDatabaseName[]): {
  firms: FirmGroup[];
  unavailable: ParsedDatabaseName[];
} {
  const ofKind = (wanted: ParsedDatabaseName['kind']) => names.filter(({ kind }) => kind === wanted);
  // Upper case joins "f01_2023" and "F01_2024" in one firm; its `code` keeps the spelling met
  // first.
  const keyOf = ({ company }: ParsedDatabaseName) => company?.toUpperCase() ?? '';
  const byCode = (a: FirmGroup, b: FirmGroup) => a.code.localeCompare(b.code, 'tr');
  // A general database is looked up from a firm's years, so one without any year database creates
  // no firm and appears under `unavailable` alone.
  const general = new Map(ofKind('genel').map((database) => [keyOf(database), database.name]));
  const firms = [...Map.groupBy(ofKind('yil'), keyOf)].map(
    ([key, years]): FirmGroup => ({
      key,
      code: years[0]?.company ?? key,
      years: years
        .map(({ year, name }) => ({ year, database: name }))
        .sort((a, b) => (b.year ?? 0) - (a.year ?? 0)),
      generalDatabase: general.get(key) ?? null,
      kind: 'firma',
    }),
  );
  const singles = ofKind('bilinmiyor').map(
    ({ name }): FirmGroup => ({
      key: name,
      code: name,
      years: [{ year: null, database: name }],
      generalDatabase: null,
      kind: 'tek',
    }),
  );
  // Firms come before the single databases, each part sorted by Turkish rules. The sorted arrays
  // are new ones, so `names` keeps its order.
  return {
    firms: [...firms.sort(byCode), ...singles.sort(byCode)],
    unavailable: names
      .filter(({ selectable }) => !selectable)
      .sort((a, b) => a.name.localeCompare(b.name, 'tr')),
  };
}
