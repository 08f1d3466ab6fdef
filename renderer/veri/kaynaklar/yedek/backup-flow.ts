// From picked backup files to companies, periods and sources.
import { errorMessage } from '#kit/messages/error-text.ts';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import type { BackupSessionView, SourceBackup } from '#shared/contracts/kaynak/yedek.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { foldName, suggestCompanyCode, takenCodes } from '#shared/kaynak/company-code.ts';
import { parseAccountingDatabaseName } from '#shared/kaynak/firms/database-names.ts';
import { yedekAdiCoz } from '#shared/kaynak/kunye/yedek-adlari.ts';
import type { AccountingProgram } from '#shared/kaynak/programs.ts';
import { backupBaseName } from '#shared/kaynak/yedek/base-name.ts';
import { fiscalYears } from '#shared/sirket/periods/fiscal-year.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import { toTurkishUpper } from '#shared/text/folding.ts';
import { call } from '../../../app/api/call.ts';
import { formerCompanySentence, openCompany } from '../open-company.ts';
import { NEW_COMPANY } from '../sunucu/target.ts';
import { isCancelled, type KaynakJob } from '../use-kaynak-job.ts';
import { type KartSecimi, kartTurleri } from '../yeni-kart.ts';

/**
 * One file of a pick. `session.token` is its identity from here on: choices are keyed by it and
 * outcomes repeat it. When `parsed` is null the file matches no known company, no fiscal year is
 * proposed for it, and its base name stands in for the firm.
 */
export interface PickedBackup {
  session: BackupSessionView;
  /** What the file's name tells. */
  parsed: { company: string; year: number } | null;
}

export interface KnownCompany {
  id: string;
  code: string;
  name: string;
}

/**
 * What is to be done with one file. `companyId` holds either a real id or NEW_COMPANY; with a real
 * id the new-company fields are ignored. A null `year` means that no period is looked up or
 * opened.
 */
export interface BackupChoice extends KartSecimi {
  newCompanyCode: string;
  program: AccountingProgram;
  year: number | null;
}

/** By the pick's token. */
export type BackupChoices = Record<string, BackupChoice>;

/**
 * Result of one attempted file. Success fills `source` and `backup`; failure fills `error` and
 * leaves both null. The company fields can be set on a failure too, since they are filled in
 * before the period and restore steps.
 */
export interface BackupOutcome {
  /** Names the pick: two files can have one name. */
  token: string;
  fileName: string;
  companyId: string | null;
  companyName: string | null;
  source: DataSource | null;
  backup: SourceBackup | null;
  error: string | null;
}

/** None when the dialog was closed. */
export async function pickBackups(jobId: string): Promise<PickedBackup[] | null> {
  const picked = await call('kaynak.yedeklerSec', { jobId });
  if (picked.status === 'iptal') return null;
  // Names are sent in the order of the sessions, because the answers below are matched back by
  // index.
  const names = picked.sessions.map(({ fileName }) => backupBaseName(fileName));
  const parses = await call('kaynak.veritabaniAdiCoz', { names, program: null });
  return picked.sessions.map((session, index) => {
    const { kind, company, year } = parses[index] ?? {};
    // A name counts as parsed when it is of kind 'yil' and gives both a firm and a year; a name
    // with just one of them is treated as telling nothing.
    return { session, parsed: kind === 'yil' && company && year ? { company, year } : null };
  });
}

type Card = KnownCompany & Pick<Company, 'status'>;

/**
 * Matches the firm in the file name against code or name, both folded, and takes the first hit in
 * list order. An empty firm returns early, so an unparsed file can't match a card whose folded
 * code or name is empty too.
 */
function ofFirm<Known extends KnownCompany>({ parsed }: PickedBackup, companies: readonly Known[]) {
  const firm = foldName(parsed?.company ?? '');
  return firm
    ? companies.find(({ code, name }) => foldName(code) === firm || foldName(name) === firm)
    : undefined;
}

/**
 * An already restored file is reported first, with a null company even if its firm is known. After
 * that, a matching company decides between 'sirket_var' and 'yeni'.
 */
export function backupRegistration(pick: PickedBackup, companies: readonly KnownCompany[]) {
  if (pick.session.alreadyRestored) return { status: 'eklendi', company: null } as const;
  const company = ofFirm(pick, companies);
  return company
    ? ({ status: 'sirket_var', company } as const)
    : ({ status: 'yeni', company: null } as const);
}

/** Why the backup isn't offered: its firm has a card that is no longer in use. */
export function formerCompanyOf(pick: PickedBackup, cards: readonly Card[]): string | null {
  const open = cards.filter(({ status }) => status === 'aktif');
  // A card in use wins over a former one of the same firm: with one archived and one active card
  // for a firm, the result is null and the backup stays on offer.
  const former = ofFirm(pick, open) ? undefined : ofFirm(pick, cards);
  return former && former.status !== 'aktif' ? formerCompanySentence(former.name, former.status) : null;
}

/** When the backup was taken: a copied file may be newer than its name says. */
function takenAt({ session }: PickedBackup): string {
  // The sequence number is padded because callers compare these values as text: '0002' sorts
  // before '0010', while '2' would sort after '10'. Names that can't be read fall back to the
  // file's modification time.
  const name = yedekAdiCoz(session.fileName);
  return name ? `${name.tarih} ${String(name.sira).padStart(4, '0')}` : session.modifiedAt;
}

/** A later backup of the same firm-year among the picks: both would make two sources of one year. */
export const newerBackup = (pick: PickedBackup, picks: readonly PickedBackup[]): PickedBackup | undefined =>
  picks.findLast(
    (other) =>
      other !== pick &&
      pick.parsed &&
      other.session.format.supported &&
      other.parsed?.year === pick.parsed.year &&
      foldName(other.parsed.company) === foldName(pick.parsed.company) &&
      (takenAt(other).localeCompare(takenAt(pick)) || picks.indexOf(other) - picks.indexOf(pick)) > 0,
  );

/** The source that reads an earlier backup of the same firm-year goes on with the new one. */
async function sourceOfYear(
  companyId: string,
  pick: PickedBackup,
  { program }: BackupChoice,
): Promise<string | null> {
  // An unparsed pick has no firm-year to compare, so the list isn't fetched and the result is
  // null, which leaves the restore without an existing source.
  const { parsed } = pick;
  const sources = parsed ? await call('kaynak.liste', { companyId }) : [];
  const found = sources.find((source) => {
    // Other access modes, other programs and sources without a backup are passed over; a candidate
    // must then agree on both year and folded firm name.
    if (source.accessMode !== 'yedek_yerel' || source.program !== program || !source.backup) return false;
    const { company, year } = parseAccountingDatabaseName(backupBaseName(source.backup.fileName));
    return year === parsed?.year && foldName(company ?? '') === foldName(parsed?.company ?? '');
  });
  const { fileName, backupDate } = found?.backup ?? {};
  // Compares the first ten characters, the day, so a backup of the same day is accepted whatever
  // its sequence number. With 2024-05-10 already read, a pick of 2024-05-09 throws and one of
  // 2024-05-10 goes on. When nothing was found the left side is empty and never greater.
  if ((backupDate ?? '').slice(0, 10) > takenAt(pick).slice(0, 10))
    throw new ZvError(
      'DOGRULAMA',
      `Bu firma-yılın daha yeni yedeği (${fileName}) zaten okunuyor; ikinci kaynağı açılmadı. Eskisini ayrıca incelemek için Veri > Kaynaklar ekranının Yedek dosyası sekmesinden geri yükleyin.`,
    );
  return found?.id ?? null;
}

const firmOf = ({ parsed, session }: PickedBackup) => parsed?.company ?? backupBaseName(session.fileName);
/**
 * Names under two characters are replaced: 'A' with base 'A' becomes 'A firması'.
 */
const nameOr = (name: string, base: string) => (name.length >= 2 ? name : `${base} firması`);

/** The backups of one firm share one proposed code. */
export function initialBackupChoices(
  picks: readonly PickedBackup[],
  companies: readonly KnownCompany[],
  /** Also those that are no longer in use. */
  cards: readonly Card[] = [],
  program: AccountingProgram = 'zirve',
): BackupChoices {
  // Cards no longer in use still hold their codes, so they count as taken here as well.
  const taken = takenCodes([...companies, ...cards]);
  const codes = new Map<string, string>();
  const choices: BackupChoices = {};
  for (const pick of picks) {
    const base = firmOf(pick);
    // Files of one firm for 2023 and 2024 get the same code, and that shared code later makes
    // newCompany open one company for both.
    const code = codes.get(foldName(base)) ?? suggestCompanyCode(base, taken);
    codes.set(foldName(base), code);
    const { status, company } = backupRegistration(pick, companies);
    // Unsupported, already restored and superseded files start unticked, as do those of a former
    // company. Of two picks for one firm-year, the later is ticked; if their times are equal, the
    // one further back in the list wins.
    choices[pick.session.token] = {
      selected:
        pick.session.format.supported &&
        status !== 'eklendi' &&
        !formerCompanyOf(pick, cards) &&
        !newerBackup(pick, picks),
      companyId: company?.id ?? NEW_COMPANY,
      newCompanyName: nameOr(base, base),
      defterTuru: null,
      newCompanyCode: code,
      program,
      year: pick.parsed?.year ?? null,
    };
  }
  return choices;
}

/** The whole fiscal year of a year's books, which may bear another year's name. */
export function wholeYear(periods: readonly FiscalPeriod[], year: number): FiscalPeriod | undefined {
  const { closesYear, daysOf } = fiscalYears(periods);
  // The expected first and last day of a full year serve the second lookup below, which finds a
  // period by its days when none labelled with this year closes it.
  const { startDate, endDate } = daysOf({ year, interimMonths: FULL_YEAR_MONTHS });
  return (
    periods.find((period) => period.year === year && closesYear(period)) ??
    periods.find((period) => period.startDate === startDate && period.endDate === endDate)
  );
}

/** Gives whether the period had to be opened. */
export async function ensureYear(companyId: string, year: number): Promise<boolean> {
  // The periods are fetched anew on each call, so a second file of the same company and year finds
  // the period opened for the first and isn't counted again.
  if (wholeYear(await call('periods.list', { companyId }), year)) return false;
  await call('periods.create', { companyId, year, interimMonths: FULL_YEAR_MONTHS });
  return true;
}

/** Each file is one attempt; what was made before a failure stays. */
export async function applyBackupSelection(
  picks: readonly PickedBackup[],
  choices: BackupChoices,
  companies: readonly KnownCompany[],
  run: KaynakJob['run'],
) {
  // Read again at apply time, archived companies included, so that codes are settled against the
  // current list and not the one the dialog was opened with.
  const taken = takenCodes(await call('companies.list', { includeArchived: true }));
  const created = new Map<string, KnownCompany>();
  const outcomes: BackupOutcome[] = [];
  let createdPeriods = 0;

  // Opens a company once per requested code. 'abc' and ' ABC ' both become 'ABC', so the second
  // file reuses the first one's company and its own name and card choices go unused. A failed
  // opening stores nothing, and the next file with that code tries again.
  async function newCompany(pick: PickedBackup, choice: BackupChoice): Promise<KnownCompany> {
    const requested = toTurkishUpper(choice.newCompanyCode.trim()) || firmOf(pick);
    const company =
      created.get(requested) ??
      (await openCompany({
        code: suggestCompanyCode(requested, taken),
        name: nameOr(choice.newCompanyName.trim(), requested),
        ...kartTurleri(choice),
        note: `Üst çubuktan, yedek dosyasıyla eklendi: ${pick.session.fileName}.`,
      }));
    // Keyed by the requested code, not by the one suggestCompanyCode settled on, since the next
    // file can look it up by its request alone.
    created.set(requested, company);
    return company;
  }

  // Files run strictly one after another: later ones rely on the companies and periods that
  // earlier ones made.
  for (const pick of picks) {
    const { token, fileName } = pick.session;
    const choice = choices[token];
    // A file without a choice, or one left unticked, produces no outcome at all.
    if (!choice?.selected) continue;
    const outcome: BackupOutcome = {
      token,
      fileName,
      companyId: null,
      companyName: null,
      source: null,
      backup: null,
      error: null,
    };
    try {
      const company =
        choice.companyId === NEW_COMPANY
          ? await newCompany(pick, choice)
          : companies.find(({ id }) => id === choice.companyId);
      // An id missing from `companies` is still used; the outcome then has no company name.
      const companyId = company?.id ?? choice.companyId;
      outcome.companyId = companyId;
      outcome.companyName = company?.name ?? null;
      if (choice.year && (await ensureYear(companyId, choice.year))) createdPeriods++;
      // A firm-year's source goes on with later backups.
      const name = `Yedek · ${pick.parsed ? backupBaseName(fileName) : fileName}`.slice(0, 120);
      // Looked up before the job starts, so a newer backup already in use stops this file before
      // anything is restored. The company and period opened above remain.
      const sourceId = await sourceOfYear(companyId, pick, choice);
      const { source, backup } = await run('pencere-yedek', (jobId) =>
        call('kaynak.yedekGeriYukle', {
          companyId,
          token,
          mode: 'yerel',
          name,
          program: choice.program,
          sourceId,
          jobId,
        }),
      );
      outcomes.push({ ...outcome, source, backup });
    } catch (error) {
      outcomes.push({ ...outcome, error: errorMessage(error) });
      // Other errors let the loop go on to the next file. A cancel ends the batch: the cancelled
      // file has its outcome, the ones after it have none.
      if (isCancelled(error)) break;
    }
  }
  return { outcomes, createdCompanies: [...created.values()].map(({ name }) => name), createdPeriods };
}
