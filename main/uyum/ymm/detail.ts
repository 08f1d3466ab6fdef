/*
 * Builds the detail of one adviser's file and the list view of many. Both take the file's date
 * range and the saved check of its return, let itemsOf resolve and evaluate the lines, and put
 * what the files lack in front of the summary. The detail shows the bindings of the tax even where
 * nothing was added; the list keeps to lines with an active item. Both builders are generators:
 * they do their work in steps, and the result arrives when the caller has run them to the end.
 */
import type { YmmDosyaDetay, YmmDosyalarView } from '#shared/contracts/uyum/ymm.ts';
import type { Steps } from '#shared/data/steps.ts';
import { kalemOf, YMM_KALEM_BAGLARI, type YmmBinding, ymmBinding } from '#shared/uyum/ymm/bindings.ts';
import { evaluateYmmKalem, summarizeYmmFile } from '#shared/uyum/ymm/evaluate.ts';
import { YMM_DOSYA_ANLIK_TABLOSU, YMM_UYARISI } from '#shared/uyum/ymm/files.ts';
import type { Access } from '../../analiz/context/records.ts';
import type { Db } from '../../db/connection.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { lawDayOfDays, namedFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import { type FiscalPeriodRow, findFiscalPeriods, getFiscalPeriod } from '../../db/stores/sirket/periods.ts';
import type { TasdikEvaluationRow } from '../../db/stores/uyum/tasdik-evaluations.ts';
import { listYmmFiles, listYmmItems, type YmmFileRow, type YmmItemRow } from '../../db/stores/uyum/ymm.ts';
import { parameterVersionsOf, refOf, snapshotsBySource, snapshotsOf } from '../../parametre/snapshots.ts';
import { ownerPrefix } from '../../tesvik/dosya/owner-prefix.ts';
import { companyNameMap } from '../../tesvik/girisim/summary.ts';
import type { DateRange } from '../../tesvik/teknokent/exemption/file-days.ts';
import { evaluateCheck } from '../teblig49/evaluate.ts';
import { outdatedCheck } from '../teblig49/records.ts';
import { filedReturnOf, isCorrectionSince } from '../teblig49/valid-check.ts';
import { type Check, lastChecks, recheckedMinor } from './checked.ts';
import { ModuleReader } from './module-result.ts';

/** The legal values on which the modules and the certification thresholds rest. */
const PARAMETER_PREFIXES = [
  'TEBLIG49_',
  'ARGE_',
  'TASARIM_',
  'TGB_',
  'GIRISIM_YATIRIMCI_',
  'KV_SINAI_MULKIYET_ISTISNASI',
  'KV_HIZMET_IHRACATI_INDIRIMI',
];

/** The fiscal year of the file's period; without one the year of that name. */
function rangeOfFile(
  db: Db,
  { companyId, year }: YmmFileRow,
  period: FiscalPeriodRow | undefined,
): DateRange {
  // The fallback also covers a period id for which no row was found.
  const { startDate: from, endDate: to } = period ?? namedFiscalYear(db, companyId, year);
  return { from, to };
}

/**
 * Follows the file's own range, so a fiscal year that differs from the calendar year gets its own
 * law day. It looks the period up again and needs nothing but the file.
 */
const lawDayOfFile = (db: Db, file: YmmFileRow): string =>
  lawDayOfDays(db, file.companyId, rangeOfFile(db, file, getFiscalPeriod(db, file.periodId ?? '')));

/** The days whose legal values hold for the companies' files, each by its year. */
export const ymmLawDays = (db: Db, companyIds: readonly string[]): { year: number; day: string }[] =>
  listYmmFiles(db, { companyIds, statuses: ['aktif'] }).map((file) => ({
    year: file.year,
    day: lawDayOfFile(db, file),
  }));

/**
 * Accepts null, so a line without a record and one with an archived record are treated alike:
 * neither is evaluated.
 */
const isActive = (record: YmmItemRow | null): record is YmmItemRow => record?.status === 'aktif';

/**
 * Gives one entry per binding, in the order of the bindings. The records may include inactive
 * ones, as in the detail view; these are shown but get no evaluation. The reader is passed in so
 * that one can serve several files.
 */
function* itemsOf(
  db: Db,
  bindings: readonly YmmBinding[],
  file: YmmFileRow,
  range: DateRange,
  records: readonly YmmItemRow[],
  reader: ModuleReader,
  check: Check | null,
): Steps<YmmDosyaDetay['items']> {
  const items = [];
  // filedReturnOf knows the corporate tax return only. For another tax `filed` is null, and
  // isCorrectionSince then answers false.
  const filed = file.taxKind === 'KV' ? filedReturnOf(db, file) : null;
  for (const binding of bindings) {
    const { kalemId, note, documents } = binding;
    const { ad, mevzuat } = kalemOf(binding);
    const record = records.find((row) => row.kalemId === kalemId) ?? null;
    // Passes the reader's own steps on to the caller and continues with its result.
    const result = yield* reader.resolve(binding, file, range);
    // checkedMinor is what the check says today, null where it doesn't name the line.
    // recheckedMinor is set only where that differs from the amount the item was saved with: saved
    // at 100000 and now 120000 gives 120000, a line that has since left the check gives 0, and an
    // unchanged one null. A correction counts as later when it was created after the item's last
    // update.
    items.push({
      kalemId,
      mevzuat,
      record,
      result,
      kalemAd: ad,
      bagNote: note,
      documents: [...documents],
      checkedMinor: check?.amountOf(kalemId) ?? null,
      evaluation: isActive(record)
        ? evaluateYmmKalem(binding, result, {
            ...record,
            recheckedMinor: recheckedMinor(check, record),
            isOfEarlierReturn: isCorrectionSince(filed, record.updatedAt),
          })
        : null,
    });
  }
  return items;
}

/** The lines of each file's return that any of its files holds: one return may have several. */
function linesInFiles(db: Db, asked: readonly YmmFileRow[]): (file: YmmFileRow) => readonly string[] {
  // Has the same parts as the key in lastChecks, so files share their lines exactly when they
  // share a check.
  const keyOf = ({ companyId, year, taxKind }: YmmFileRow) => `${companyId}:${year}:${taxKind}`;
  const companyIds = [...new Set(asked.map(({ companyId }) => companyId))];
  // Loads the active files of the companies, not just those asked for, since a line may be held by
  // a file that isn't being shown.
  const files = new Map(
    listYmmFiles(db, { companyIds, statuses: ['aktif'] }).map((file) => [file.id, keyOf(file)]),
  );
  const items = listYmmItems(db, [...files.keys()]).filter(isActive);
  // If one file of a return holds a9 and another b2, both get a9 and b2. Neither then reports the
  // other's line as missing.
  const lines = Map.groupBy(items, ({ fileId }) => files.get(fileId));
  return (file) => (lines.get(keyOf(file)) ?? []).map(({ kalemId }) => kalemId);
}

/** What the check of the return wants certified and no file holds. */
function outsideFiles(check: Check | null, held: readonly string[]): string[] {
  // Without a check nothing is known to be required, so nothing is missing.
  const missing = check?.mustBeCertified().filter(({ id }) => !held.includes(id)) ?? [];
  // Splits the missing lines by whether a binding exists for them: those with one can be added to
  // the file, the others have to be prepared outside it.
  const namesOf = (hasLine: boolean) =>
    missing.flatMap(({ id, ad }) => (Boolean(ymmBinding(id)) === hasLine ? ad : [])).join(', ');
  const [addable, others] = [namesOf(true), namesOf(false)];
  const wanted = "49 No'lu Tebliğ kontrolüne göre beyannamenin şu kalemleri de tasdik ister";
  // A group without names gives an empty text, which `&&` hands on and the flatMap removes. At
  // most two sentences remain.
  return [
    addable && `${wanted}, ama dosyaya eklenmemiş: ${addable}.`,
    others &&
      `${wanted}, ama dosyada satırı yoktur: ${others}. Hesabını ve belgelerini YMM için ayrıca hazırlayın.`,
  ].flatMap((line) => line || []);
}

function summaryOf(items: YmmDosyaDetay['items'], outside: readonly string[]) {
  // Lines without an evaluation are left out, so they count neither as open nor as ready.
  const summary = summarizeYmmFile(
    items.flatMap(({ kalemAd, evaluation }) => (evaluation ? { title: kalemAd, evaluation } : [])),
  );
  // The missing lines come first on purpose: the list view cuts off after a few, and they must
  // survive that.
  return { ...summary, attention: [...outside, ...summary.attention] };
}

/** What communiqué 49 says of the file's own items; the whole return is judged by its own check. */
function tasdikOf(
  ctx: Access,
  file: YmmFileRow,
  records: readonly YmmItemRow[],
  last: TasdikEvaluationRow | undefined,
): NonNullable<YmmDosyaDetay['tasdik']> {
  const { companyId, periodId, year, taxKind } = file;
  // A declared zero is kept, while an amount that was not entered is left out.
  const declared = records
    .filter(isActive)
    .flatMap(({ kalemId, declaredMinor }) =>
      declaredMinor === null ? [] : [[kalemId, declaredMinor] as const],
    );
  // Evaluates the file's amounts afresh and saves nothing. The saved check covers the whole return
  // and is reported separately as lastCheck, so the two may differ.
  const { sonuc, sureler, esikler } = evaluateCheck(ctx, {
    companyId,
    periodId,
    yil: year,
    vergiTuru: taxKind,
    tutarlar: Object.fromEntries(declared),
  }).result;
  // Without thresholds there is no result, and that must not read as "not required"; hence it is
  // tested first.
  const headline = () => {
    if (!sonuc) return 'Tasdik eşikleri Parametreler defterinde bulunmadığı için zorunluluk söylenemiyor.';
    if (sonuc.tasdikZorunlu)
      return `Bu dosyadaki ${sonuc.zorunluSayisi} kalem için YMM tasdik raporu zorunlu.`;
    return "Bu dosyadaki kalemler tek başına tasdik zorunluluğu doğurmuyor; beyannamenin bütününü 49 No'lu Tebliğ Kontrolünde değerlendirin.";
  };
  // The outdated note is worked out only if there is a saved check. Missing warnings are null and
  // drop out in the flatMap.
  return {
    headline: headline(),
    declarationDueDate: sureler.beyannameSonGunu,
    reportDueDate: sureler.uygulananSonGun,
    lastCheck: last
      ? { id: last.id, createdAt: last.createdAt, required: last.tasdikZorunlu, items: last.zorunluSayisi }
      : null,
    warnings: [esikler.uyari, last && outdatedCheck(ctx.db, last)].flatMap((warning) => warning ?? []),
  };
}

/** A file with all items that its return can hold. */
export function* buildDosyaDetay(ctx: Access, file: YmmFileRow, today: string): Steps<YmmDosyaDetay> {
  const { db } = ctx;
  const range = rangeOfFile(db, file, getFiscalPeriod(db, file.periodId ?? ''));
  // Takes records of every status, so an archived item still shows on its line.
  const records = listYmmItems(db, [file.id]);
  const bindings = YMM_KALEM_BAGLARI.filter(({ vergi }) => vergi === file.taxKind);
  // lastChecks returns a lookup for many files; here it is built for one and called at once.
  const check = lastChecks(db, [file])(file);
  const items = yield* itemsOf(
    db,
    bindings,
    file,
    range,
    records,
    new ModuleReader(db, today, [file]),
    check,
  );
  return {
    file,
    companyName: getCompany(db, file.companyId)?.name ?? '',
    ...range,
    items,
    ...summaryOf(items, outsideFiles(check, linesInFiles(db, [file])(file))),
    tasdik: tasdikOf(ctx, file, records, check?.row),
    parameters: parameterVersionsOf(db, PARAMETER_PREFIXES, lawDayOfFile(db, file)).map(refOf),
    snapshots: snapshotsOf(db, YMM_DOSYA_ANLIK_TABLOSU, file.id),
  };
}

/**
 * A file that is closed or archived stays in the list but asks for no more work.
 */
export const isRunning = ({ status, phase }: YmmFileRow) => status === 'aktif' && phase !== 'kapandi';

/**
 * Limits for the whole view, except the last, which is for one file. If ten running files have
 * five lines each, two of each make 20, and the first 12 come from six files.
 */
const MOST_ATTENTION = 12;
const MOST_NEXT = 8;
const ATTENTION_OF_EACH = 2;

interface ListOptions {
  companyIds: readonly string[] | undefined;
  includeArchived: boolean;
  today: string;
}

/** Of each file only the items that were added to it. */
export function* buildDosyalarView(
  db: Db,
  { companyIds, includeArchived, today }: ListOptions,
): Steps<YmmDosyalarView> {
  // With includeArchived the spread adds nothing, and the status filter falls away.
  const files = listYmmFiles(db, { companyIds, ...(!includeArchived && { statuses: ['aktif'] }) });
  // Items, periods, names and snapshots are fetched for the whole list before the loop, which then
  // looks them up by id instead of querying for every file.
  const recordsOf = Map.groupBy(
    listYmmItems(
      db,
      files.map(({ id }) => id),
    ),
    ({ fileId }) => fileId,
  );
  // One reader serves the whole loop, whereas the detail view makes its own for a single file.
  const reader = new ModuleReader(db, today, files);
  const checkOf = lastChecks(db, files);
  const linesOf = linesInFiles(db, files);
  const periods = new Map(
    findFiscalPeriods(
      db,
      files.flatMap(({ periodId }) => periodId ?? []),
    ).map((period) => [period.id, period]),
  );
  const names = companyNameMap(
    db,
    files.map(({ companyId }) => companyId),
  );
  const snapshots = snapshotsBySource(
    db,
    YMM_DOSYA_ANLIK_TABLOSU,
    files.map(({ id }) => id),
  );
  const nameOf = ({ companyId }: YmmFileRow) => names.get(companyId) ?? '';
  const titled = files.map((file) => ({ title: file.title, companyName: nameOf(file) }));
  // Built from the full list of files; the loop has to pass the title and company name in the same
  // form.
  const ownerOf = ownerPrefix(titled, ({ title }) => title);
  const [attention, next]: [string[], string[]] = [[], []];
  const rows: YmmDosyalarView['files'] = [];
  for (const file of files) {
    const records = (recordsOf.get(file.id) ?? []).filter(isActive);
    // A file without active items gets no bindings and so no items, but it still receives a row.
    const bindings = YMM_KALEM_BAGLARI.filter(
      ({ kalemId, vergi }) => vergi === file.taxKind && records.some((record) => record.kalemId === kalemId),
    );
    const check = checkOf(file);
    const range = rangeOfFile(db, file, periods.get(file.periodId ?? ''));
    const items = yield* itemsOf(db, bindings, file, range, records, reader, check);
    const summary = summaryOf(items, outsideFiles(check, linesOf(file)));
    const { total, ready, open, headline } = summary;
    const companyName = nameOf(file);
    // The row below is added in either case; a file that isn't running just contributes no
    // attention or next steps.
    if (isRunning(file)) {
      const name = `${ownerOf({ title: file.title, companyName })}${file.title}`;
      attention.push(...summary.attention.slice(0, ATTENTION_OF_EACH).map((line) => `${name}: ${line}`));
      if (open) next.push(`${name}: açık ${open} kalemi tamamlayın.`);
    }
    rows.push({
      file,
      companyName,
      itemCount: total,
      ready,
      open,
      headline,
      lastSnapshot: snapshots.get(file.id)?.[0] ?? null,
    });
    // Gives control back after each file, in addition to the steps inside itemsOf.
    yield;
  }
  // The headline counts the running files, so with three listed and one closed it says 2. The cuts
  // keep the order of the list, so the files at the front have precedence.
  return {
    headline: files.length
      ? `${files.filter(isRunning).length} YMM dosyası hazırlık ya da inceleme aşamasında.`
      : 'Henüz YMM dosyası yok. Bir hesap dönemi için dosya açıp tebliğ kalemlerini modül sonuçlarıyla eşleştirebilirsiniz.',
    attention: attention.slice(0, MOST_ATTENTION),
    next: next.slice(0, MOST_NEXT),
    files: rows,
    disclaimer: YMM_UYARISI,
  };
}
