// Which firm-years of a server are connected, and to which companies.

import { counted } from '#shared/belge/verdict.ts';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import type { FirmScan, ScannedFirm } from '#shared/contracts/kaynak/toplu.ts';
import { foldName, suggestCompanyCode, takenCodes } from '#shared/kaynak/company-code.ts';
import { type AccountingProgram, KAYNAK_PROGRAM_LABELS } from '#shared/kaynak/programs.ts';
import { mayBeOneFirm } from '#shared/text/party-key.ts';
import { call } from '../../../app/api/call.ts';
import { formerCompanySentence, openCompany } from '../open-company.ts';
import { ensureYear, type KnownCompany } from '../yedek/backup-flow.ts';
import { type KartSecimi, kartTurleri } from '../yeni-kart.ts';
import { NEW_COMPANY, type SelectionMeta, type Target } from './target.ts';

export interface FirmChoice extends KartSecimi {
  /** In the firm's year order. */
  databases: readonly string[];
  /**
   * Used when the choice points to a new company; an existing one keeps its own code.
   */
  newCompanyCode: string;
}
/**
 * Keyed by the firm's key in the scan, which must be unique there or choices would overwrite each
 * other.
 */
export type FirmChoices = Readonly<Record<string, FirmChoice>>;

export const firmDisplayName = ({ title, code, key }: ScannedFirm): string => title ?? code ?? key;

/** The databases that can still be connected: an archived company's would come back as a second one, a closed one takes none. */
export function openYearsOf({ years, registration }: ScannedFirm, connected: ReadonlySet<string>): string[] {
  // No status means that no company is registered yet, so the years stay open.
  if (registration.companyStatus && registration.companyStatus !== 'aktif') return [];
  // Names are compared in upper case, so a registered ada_2025 rules out ADA_2025. The names in
  // connected are taken as they are and must already be upper case to have an effect.
  const known = new Set([...connected, ...registration.connectedDatabases.map((name) => name.toUpperCase())]);
  return years.map(({ database }) => database).filter((database) => !known.has(database.toUpperCase()));
}

/**
 * Looks for the company a firm already has, from the surest sign to the weakest: the registered
 * id, then an equal title, then an equal code. A code alone can coincide between firms, so that
 * last step also asks that the titles could belong to one firm, unless the firm has no title.
 */
function matchOf(firm: ScannedFirm, companies: readonly KnownCompany[]): KnownCompany | undefined {
  const [code, title] = [foldName(firm.code ?? ''), foldName(firm.title ?? '')];
  // The guard against empty text keeps a firm without a code or title from matching a company
  // whose name folds to nothing.
  const isSame = (folded: string, text: string) => folded !== '' && folded === foldName(text);
  return (
    companies.find(({ id }) => id === firm.registration.companyId) ??
    companies.find((company) => isSame(title, company.name)) ??
    companies.find(
      (company) =>
        (isSame(code, company.code) || isSame(code, company.name)) &&
        (!firm.title || mayBeOneFirm(firm.title, company.name)),
    )
  );
}

/**
 * Builds the starting choice for each scanned firm. Firms with no open year start unselected but
 * still get an entry, so every key of the scan can be looked up.
 */
export function initialChoices(
  firms: readonly ScannedFirm[],
  companies: readonly KnownCompany[],
  defaultCompanyId: string | null,
  connected: ReadonlySet<string> = new Set(),
  /** Also the archived ones, which keep their codes. */
  cards: readonly { code: string }[] = companies,
): FirmChoices {
  const taken = takenCodes(cards);
  const choiceOf = (firm: ScannedFirm): FirmChoice => {
    // Just the first open year is preselected. With 2025 and 2024 in that order and 2025
    // connected, the choice starts with 2024.
    const databases = openYearsOf(firm, connected).slice(0, 1);
    // The default company is a fallback for a scan of exactly one firm; with several, it would
    // draw unrelated firms into the same company. Without a match the firm gets a new one.
    return {
      selected: databases.length > 0,
      databases,
      companyId:
        matchOf(firm, companies)?.id ?? (firms.length === 1 ? defaultCompanyId : null) ?? NEW_COMPANY,
      newCompanyName: firmDisplayName(firm),
      defterTuru: null,
      newCompanyCode: suggestCompanyCode(firm.code ?? firm.key, taken),
    };
  };
  return Object.fromEntries(firms.map((firm) => [firm.key, choiceOf(firm)]));
}

export function selectedCount(choices: FirmChoices): { firms: number; years: number; newCompany: boolean } {
  // A ticked firm without databases does not count, the same condition applyFirmSelection uses to
  // skip it. Two firms with one and three databases give 2 firms and 4 years.
  const chosen = Object.values(choices).filter(({ selected, databases }) => selected && databases.length);
  return {
    firms: chosen.length,
    years: chosen.flatMap(({ databases }) => databases).length,
    newCompany: chosen.some(({ companyId }) => companyId === NEW_COMPANY),
  };
}

export function registrationDescription({
  registration: { status, companyName, companyStatus },
}: ScannedFirm): string {
  const company = companyName ?? 'Eşleşen şirket';
  // Comes before the scan status, because a closed or archived company offers no years whatever
  // that status says.
  if (companyStatus === 'kapali' || companyStatus === 'arsiv')
    return formerCompanySentence(company, companyStatus);
  if (status === 'eklendi')
    return `${company} şirketi ve firmanın tüm yıllarının kaynağı zaten var; yeniden eklenmez.`;
  if (status === 'sirket_var') return `${company} şirketi kayıtlı; yalnız kaynağı olmayan yıllar eklenir.`;
  return 'Bu firma için Zevra’da şirket ve kaynak yok; seçerseniz şirket ve kaynak oluşturulur.';
}

interface Selection {
  scan: FirmScan;
  choices: FirmChoices;
  program: AccountingProgram;
  target: Target;
  /** Those of the connection that the sources join. */
  security?: Pick<DataSource, 'encrypt' | 'trustCert'> | undefined;
  /** A choice points to its company as soon as that is made: a retry after a failure makes no second one. */
  onChoices(choices: FirmChoices): void;
}

/**
 * The sources include those that existed already; reused tells how many of them there were.
 */
export interface AppliedSelection {
  sources: DataSource[];
  meta: SelectionMeta;
  createdCompanies: string[];
  createdPeriods: number;
  reused: number;
}

/**
 * The limit covers the whole name with its program prefix, so a long database name loses its end.
 */
const SOURCE_NAME_LENGTH = 120;

/**
 * Works in two stages: firm by firm it makes missing companies and periods, then one call creates
 * the sources for all collected years. The steps are awaited in turn, and a failure stops the run
 * without undoing what was made; the choices reported so far let a retry continue with those
 * companies.
 */
export async function applyFirmSelection({
  scan,
  choices,
  program,
  target,
  security,
  onChoices,
}: Selection): Promise<AppliedSelection> {
  // Drops a bracketed ending from the label: "Program (SQL)" becomes "Program".
  const programLabel = KAYNAK_PROGRAM_LABELS[program].replace(/\s*\(.*\)$/, '');
  const createdCompanies: string[] = [];
  const years: { companyId: string; database: string; firm: string; year: number | null }[] = [];
  let createdPeriods = 0;
  // Collects the new company ids over the loop. Starting again from choices for each firm would
  // lose the ids of the firms before it.
  let current = choices;
  for (const firm of scan.firms) {
    const choice = choices[firm.key];
    if (!choice?.selected || !choice.databases.length) continue;
    let { companyId } = choice;
    if (companyId === NEW_COMPANY) {
      const company = await openCompany({
        code: choice.newCompanyCode,
        name: choice.newCompanyName,
        ...kartTurleri(choice),
      });
      companyId = company.id;
      createdCompanies.push(company.name);
      current = { ...current, [firm.key]: { ...choice, companyId } };
      // Reported before the periods are made, so a failure there already finds the new id in the
      // choices.
      onChoices(current);
    }
    // Walks the scan's years, not the chosen names, so each database comes with its year and a
    // name absent from the scan is ignored.
    for (const { year, database } of firm.years.filter((offered) =>
      choice.databases.includes(offered.database),
    )) {
      // A database without a known year gets no period but still becomes a source. The counter
      // rises when ensureYear reports that it added one.
      if (year && (await ensureYear(companyId, year))) createdPeriods++;
      years.push({ companyId, database, year, firm: firmDisplayName(firm) });
    }
  }
  const { host, instance, port, allowExternal } = target;
  const made = await call('kaynak.kaynaklariOlustur', {
    program,
    groupLabel: `${programLabel} · ${target.label}`,
    server: {
      host,
      instance,
      port,
      allowExternal,
      encrypt: security?.encrypt ?? true,
      trustCert: security?.trustCert ?? true,
    },
    items: years.map(({ companyId, database }) => ({
      companyId,
      database,
      name: `${programLabel} · ${database}`.slice(0, SOURCE_NAME_LENGTH),
    })),
  });
  // Firm and year are matched to the answer by position, so it must keep the order of the items
  // sent. A source beyond the list falls back to its own name and no year.
  return {
    sources: made.map(({ source }) => source),
    meta: Object.fromEntries(
      made.map(({ source }, index) => [
        source.id,
        { firm: years[index]?.firm ?? source.name, year: years[index]?.year ?? null },
      ]),
    ),
    createdCompanies,
    createdPeriods,
    reused: made.filter(({ created }) => !created).length,
  };
}

/**
 * Joins the parts with semicolons and ends with one full stop. The source count is always there,
 * even at zero; the new companies are named when there are some.
 */
export const appliedSentence = ({
  sources,
  createdCompanies,
  createdPeriods,
  reused,
}: AppliedSelection): string =>
  `${[
    `${sources.length} firma-yılı kaynağı hazır`,
    ...(createdCompanies.length ? [`yeni şirket: ${createdCompanies.join(', ')}`] : []),
    ...counted(createdPeriods, 'dönem eklendi'),
    ...counted(reused, 'kaynak zaten vardı'),
  ].join('; ')}.`;
