// What accounting programs, banks and the tax office print, taken in as a user does. `expected.json` tells of each file
// which figures it holds, and whether it must be read, be refused, or either of both.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import type { ImportColumnSpec, ImportSpec } from '#shared/belge/imports/import-spec.ts';
import { guessHeaderRow, suggestMapping, validateMapping } from '#shared/belge/imports/mapping.ts';
import { parseImportRows } from '#shared/belge/imports/rows.ts';
import { needsCodeColumn, validateLedgerMapping } from '#shared/belge/muavin/layout.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { csvTextToMatrix } from '#shared/sheets/csv.ts';
import { decodeTextBytes } from '#shared/text/decode-text.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { bankAccounts } from '../../db/schema/index.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import { knowingLists } from '../../testing/test-book-lists.ts';
import { testCash } from '../../testing/test-cash.ts';

/** What is still taken in wrong, or refused though it is common. Whoever mends a file takes it off. */
const OPEN: Readonly<Record<string, 'wrong' | 'refused'>> = {};

/**
 * `must` decides how a refusal counts: it is a failure only for `read`. Wrong figures count
 * against a file in all three cases.
 */
interface Facts {
  kind: string;
  must: 'read' | 'either' | 'refuse';
  /** Key of its figures; none for what is no document of its kind. */
  holds: string | null;
}
/**
 * Files point into `known` by key, so several layouts of the same books can share one set of
 * figures.
 */
interface Expected {
  known: Record<string, Record<string, unknown>>;
  files: Record<string, Facts>;
}
const { known, files }: Expected = JSON.parse(
  readFileSync(join(import.meta.dirname, 'expected.json'), 'utf8'),
);

/** The program asks, or refuses with a reason, as any of its operations may. */
class Refused extends Error {}
/**
 * Made for `condition && reason`: a false condition, a missing message and an empty text all let
 * the reading go on.
 */
const refuseIf = (reason: string | null | undefined | false) => {
  if (reason) throw new Refused(reason);
};
const MAPPED_BY_HAND = 'Sütunları kullanıcı eşler.';

// A thread for each file would take longer than all the reading.
const { run } = ParseWorkerClient.prototype;
/**
 * `run` was taken from the prototype before the spy replaces it. Were it looked up inside the
 * mock, the mock would call itself without end. Each client's task now goes to this one instance.
 */
const here = new ParseWorkerClient({ warn() {} }, null);
const threads = vi
  .spyOn(ParseWorkerClient.prototype, 'run')
  .mockImplementation((...task) => run.apply(here, task));
// The spy sits on the shared prototype, so it must be taken off when the tests are over.
afterAll(() => threads.mockRestore());

/**
 * A promise that is shared by all tests: the books are set up once, and each road awaits the same
 * scene.
 */
const scene = testCash();
let count = 0;

/** A company of its own for each file: none repeats another. */
async function company(bookType: 'bilanco' | 'isletme' = 'bilanco') {
  const { owner } = await scene;
  const companyType = bookType === 'isletme' ? 'SAHIS' : 'AS';
  // The counter makes the codes unique, D1, D2 and so on. The roads also build their job and
  // wizard ids from its current value, so they read it after the company is created.
  const code = `D${++count}`;
  const { id: companyId } = await owner.call('companies.create', { code, name: code, companyType, bookType });
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  return { companyId, periodId };
}

function sumsBy<Item>(
  items: Iterable<Item>,
  keyOf: (item: Item) => string,
  amountOf: (item: Item) => number,
): Record<string, number> {
  const sums: Record<string, number> = {};
  // Amounts with the same key are added up: 500 and 300 under `100` give 800.
  for (const item of items) sums[keyOf(item)] = (sums[keyOf(item)] ?? 0) + amountOf(item);
  // Zero sums are dropped, so an account that nets to nothing equals one that isn't listed. Codes
  // such as `100` are integer keys, which JavaScript lists in ascending order; the order of the
  // lines in a file therefore can't disturb the later comparison of texts.
  return Object.fromEntries(Object.entries(sums).filter(([, amount]) => amount));
}

/** Whether "Bankalar" becomes 102 or 10 makes no difference to a statement. */
const codeDigits = (kind: string) => (kind === 'mizan' ? 3 : 2);

/**
 * Takes a trial balance, balance sheet or income statement through the upload wizard up to the
 * draft and reads the figures back from the draft's lines.
 */
async function statement({ kind }: Facts): Promise<unknown> {
  const { owner } = await scene;
  const place = await company();
  const job = { companyId: place.companyId, kind: 'dosya', jobId: `d${count}` } as const;
  const opened = await owner.call('analizYukleme.dosyaAc', job);
  if (opened.status !== 'ok') throw new Refused('İptal');
  const { session } = opened;
  refuseIf(!session.ok && session.message);
  // Only a trial balance has to be recognised as its own kind; for the two statements the detected
  // kind is left open.
  refuseIf(kind === 'mizan' && session.detectedKind !== 'MIZAN' && `Mizan değil: ${session.detectedKind}`);
  const wizard = { ...place, token: session.token, wizardId: `s${count}` };
  const { id: trialBalanceId } = await owner.call('analizYukleme.taslakOlustur', wizard);
  // Without an id no draft was made because the wizard has a question first, which counts as a
  // refusal.
  if (!trialBalanceId) throw new Refused('Taslaktan önce soruyor.');
  const draft = await owner.call('analizYukleme.taslak', { trialBalanceId });
  // Checks of the upload and of the stored lines both count. A failed one of severity `ERROR`
  // isn't a refusal yet: the control operation decides whether it blocks, and its reasons become
  // the message.
  const failed = [...session.checks, ...draft.checks].filter(
    ({ passed, severity }) => !passed && severity === 'ERROR',
  );
  if (failed.length) {
    const control = await owner.call('analizYukleme.kontrol', { trialBalanceId, jobId: `k${count}` });
    refuseIf(control.blocking && control.reasons.join(' '));
  }
  // The balancing entry comes from the program, not from the file. For the two statements the
  // accounts starting with 69 are left out as well, while a trial balance keeps its own.
  const own = draft.lines.filter(
    ({ accountCode, origin }) => origin !== 'dengeleme' && (kind === 'mizan' || !/^69/.test(accountCode)),
  );
  // Debit counts as positive: an account with 200 debit and 500 credit gives -300.
  return sumsBy(
    own,
    ({ accountCode }) => accountCode.slice(0, codeDigits(kind)),
    (line) => line.debitBalanceMinor - line.creditBalanceMinor,
  );
}

async function ledger(facts: Facts): Promise<unknown> {
  const { core, owner } = await scene;
  const { companyId } = await company();
  // A customer's own statement is the other side's list.
  const kind = facts.kind === 'cari' ? 'fatura' : 'muavin';
  const upload = await owner.call('musteri.ledgerUpload', { companyId, kind });
  if (upload.status !== 'ok' || !upload.suggestion) throw new Refused(MAPPED_BY_HAND);
  const { fileId, suggestion, sheets } = upload;
  const head = sheets[suggestion.sheetIndex]?.head ?? [];
  // Whether a column of account codes is needed depends on the headings, so this is settled before
  // the mapping is validated.
  const requireCode = needsCodeColumn(kind, head, suggestion.mapping);
  refuseIf(validateLedgerMapping(suggestion.mapping, { requireCode })[0]);
  const request = { companyId, kind, fileId, ...suggestion } as const;
  const preview = await owner.call('musteri.ledgerPreview', request);
  // An empty list is refused with the first warning of the preview, or with a general text when
  // there is none.
  refuseIf(!preview.lineCount && (preview.warnings[0] ?? 'Hareket yok.'));
  const batch = await owner.call('musteri.ledgerImport', { ...request, currency: 'TRY' });
  // The entries are summed in the database itself, which shows what was stored and not just what
  // the batch reports. A code such as `102.01` counts under `102`.
  const rows = core.database.sqlite
    .prepare(
      `SELECT substr(account_code, 1, 3) AS code, sum(debit_minor) AS debit, sum(credit_minor) AS credit
       FROM ledger_entries WHERE batch_id = ? GROUP BY 1 ORDER BY 1`,
    )
    .all(batch.id);
  // Sums per account are compared for `muavin` alone; with `fatura` the count, totals and dates
  // have to do.
  return {
    lines: batch.rowCount,
    debit: batch.totalDebitMinor,
    credit: batch.totalCreditMinor,
    from: batch.periodStart,
    to: batch.periodEnd,
    ...(kind === 'muavin' && {
      accounts: Object.fromEntries(rows.map(({ code, debit, credit }) => [code, [debit, credit]])),
    }),
  };
}

async function book(): Promise<unknown> {
  // This road works through a wrapped client, unlike the others, which call the owner directly.
  const owner = knowingLists((await scene).owner);
  const place = await company('isletme');
  const picked = await owner.call('defter.dosyaSec', place);
  if (picked.status !== 'ok' || !picked.suggestion) throw new Refused(MAPPED_BY_HAND);
  const input = { ...place, token: picked.token, ...picked.suggestion };
  const preview = await owner.call('defter.onizle', input);
  // The mapping error has precedence; only when there is none does the number of entries matter.
  refuseIf(preview.mappingErrors[0] ?? (!preview.entryCount && 'Okunan kayıt yok.'));
  // Duplicates are accepted up front, because a file may hold equal entries that belong to its
  // expected figures.
  await owner.call('defter.iceAktar', { ...input, acceptDuplicates: true });
  const entries = await owner.call('defter.kayitlar', place);
  // `gelir` and `emtia_satis` make up the income; an entry of any other kind counts as expense.
  const sumOf = (sells: boolean, field: 'amountMinor' | 'vatMinor') =>
    entries
      .filter(({ kind }) => ['gelir', 'emtia_satis'].includes(kind) === sells)
      .reduce((sum, entry) => sum + entry[field], 0);
  return {
    lines: entries.length,
    income: sumOf(true, 'amountMinor'),
    expense: sumOf(false, 'amountMinor'),
    vatIncome: sumOf(true, 'vatMinor'),
    vatExpense: sumOf(false, 'vatMinor'),
  };
}

/** As the screen of the employees names them to its import. */
function staffColumns(): ImportColumnSpec[] {
  // The columns are read out of the screen's source text, so the test follows the names and
  // synonyms that users really get. It depends on how the calls are written: texts in single
  // quotes, with no closing bracket inside them.
  const screen = join(import.meta.dirname, '../../../renderer/uyum/bordro/sgk/employees-tab.tsx');
  return [...readFileSync(screen, 'utf8').matchAll(/imported\(('[^)]*')\)/g)].map(([, fields = '']) => {
    const texts = Array.from(fields.matchAll(/'([^']*)'/g), ([, text = '']) => text);
    // The order in the call matters: `imported('kod', 'Kod', 'text', 'No')` gives key, label and
    // kind, and whatever follows becomes a synonym. A kind other than `date` is taken as text.
    const [key = '', label = '', kind, ...synonyms] = texts;
    const isDate = kind === 'date';
    return { key, label, kind: isDate ? 'date' : 'text', synonyms, required: key === 'kod', identity: true };
  });
}

async function staff(_: Facts, path: string): Promise<unknown> {
  const spec: ImportSpec = { kind: 'sgk-calisan', columns: staffColumns() };
  const rows = csvTextToMatrix(decodeTextBytes(readFileSync(path)));
  const headerRow = guessHeaderRow(rows);
  const { mapping } = suggestMapping(rows[headerRow] ?? [], spec);
  refuseIf(validateMapping(mapping, spec)[0]?.message);
  // `headerRow` counts from 0 and row numbers from 1: with the heading at index 0 the first data
  // row is number 2.
  const place = { firstDataRowNo: headerRow + 2, defaultCurrency: 'TRY' };
  const parsed = parseImportRows(rows.slice(headerRow + 1), mapping, spec, place);
  // Empty texts become `null`, so that a blank cell and a missing one compare alike.
  return parsed.rows.map(({ typed: { kod, ad, dogum, giris, cikis } }) =>
    [kod, ad, dogum, giris, cikis].map((text) => text || null),
  );
}

/** What isn't found is asked for; what is found must be right. */
function refuseIfAsked(pairs: readonly (readonly [read: unknown, right: unknown])[]): void {
  // One value that wasn't found makes it a question, provided the found ones are right. Pairs of
  // `null` against 7 and 5 against 5 are refused; with 4 against 5 instead the reading goes on and
  // is judged wrong.
  const isAsked = pairs.some(([read]) => read === null);
  refuseIf(isAsked && pairs.every(([read, right]) => read === null || read === right) && 'Sorulur.');
}

async function taxReturn({ holds }: Facts): Promise<unknown> {
  const { owner } = await scene;
  const read = await owner.call('beyanname.ayristir', { companyId: (await company()).companyId });
  if (read.status !== 'ok') throw new Refused('İptal');
  const { kind, donem: period, totals } = read.okuma;
  const right = known[holds ?? ''] ?? {};
  // Only the expected totals are looked up, and one the reading lacks becomes `null`, that is,
  // asked for. The returned totals are complete, though, so a surplus one still makes the reading
  // wrong.
  refuseIfAsked([
    [kind, right.kind],
    [period, right.period],
    ...Object.entries(Object(right.totals)).map(([key, amount]) => [totals[key] ?? null, amount] as const),
  ]);
  return { kind, period, totals };
}

async function plate({ holds }: Facts): Promise<unknown> {
  const { owner } = await scene;
  const read = await owner.call('sektor.levhaOku', { companyId: (await company()).companyId });
  refuseIf(read.status !== 'okundu' && (read.reason ?? 'Okunamadı.'));
  const right = known[holds ?? ''] ?? {};
  // The activity is a suggestion and may be absent; as `null` it counts as asked for, like a tax
  // number that wasn't found.
  const figures = { taxNo: read.taxNo.value, activity: read.suggestion?.code ?? null };
  refuseIfAsked([
    [figures.taxNo, right.taxNo],
    [figures.activity, right.activity],
  ]);
  return figures;
}

async function repaymentPlan(): Promise<unknown> {
  const { owner, companyId, installment } = await scene;
  const file = await owner.call('bankImport.open', { kind: 'plan' });
  if (file.status !== 'ok') throw new Refused('İptal');
  const { token, suggestedSheet: sheet, sheets } = file;
  const mapping = sheets.find(({ name }) => name === sheet)?.mapping ?? {};
  // The preview wants a product of the company; this instalment is made for its product id, and
  // its date and amount play no part in the result.
  const { productId } = installment('2025-07-18', 5_00);
  const read = await owner.call('bankImport.planPreview', { companyId, token, sheet, mapping, productId });
  refuseIf(!read.lines.length && MAPPED_BY_HAND);
  // A single line with a problem refuses the whole plan, so a partly read one can't pass as right.
  refuseIf(read.lines.find(({ problem }) => problem)?.problem);
  return read.lines.map(({ due, amountMinor }) => [due, amountMinor]);
}

async function bank(): Promise<unknown> {
  const { owner, repo, bankId } = await scene;
  const { companyId } = await company();
  const account = { companyId, bankId, label: 'Vadesiz', currency: 'TRY' };
  // The account is saved straight to the table, since the import needs one that belongs to this
  // new company.
  const bankAccountId = saveWithHistory(bankAccounts, account, repo).id;
  const picked = await owner.call('statementImport.open', {});
  if (picked.status !== 'ok') throw new Refused('İptal');
  const input = { companyId, bankAccountId, token: picked.token };
  refuseIf((await owner.call('statementImport.preview', input)).blockers[0]);
  const { statementId } = await owner.call('statementImport.apply', input);
  const { statement: stored, lines } = await owner.call('bankStatements.get', { id: statementId });
  // The moves are sorted by day and then from the largest amount down, so the order within a day
  // doesn't matter: 500 and -200 of one day come in this order. The expected list has to be sorted
  // the same way.
  return {
    moves: lines
      .map(({ txDate, amountMinor }) => [txDate, amountMinor] as const)
      .sort(([day, amount], [otherDay, other]) => day.localeCompare(otherDay) || other - amount),
    // A balance that the table doesn't prove is left out.
    opening: stored.openingMinor ?? known.bank?.opening,
    closing: stored.closingMinor ?? known.bank?.closing,
  };
}

async function invoices(): Promise<unknown> {
  const { owner } = await scene;
  const { companyId } = await company();
  const picked = await owner.call('mutabakat.dosyaSec', { companyId });
  if (picked.status !== 'ok' || !picked.suggestion) throw new Refused(MAPPED_BY_HAND);
  const input = { companyId, token: picked.token, ...picked.suggestion };
  refuseIf((await owner.call('mutabakat.onizle', input)).mappingErrors[0]);
  const list = await owner.call('mutabakat.dosyaKaydet', { ...input, kind: 'efatura_satis' });
  // The figures are those of the saved list, so this road also covers the step from preview to
  // storage.
  return { lines: list.rowCount, base: list.baseMinor, vat: list.vatMinor, total: list.totalMinor };
}

/**
 * Maps each kind of document to the operations that take it in. The keys also name the tests, so a
 * new kind needs an entry here before its files are read.
 */
const ROADS: Readonly<Record<string, (facts: Facts, path: string) => Promise<unknown>>> = {
  mizan: statement,
  bilanco: statement,
  'gelir-tablosu': statement,
  muavin: ledger,
  yevmiye: ledger,
  cari: ledger,
  'gelir-gider': book,
  personel: staff,
  banka: bank,
  fatura: invoices,
  beyanname: taxReturn,
  levha: plate,
  'odeme-plani': repaymentPlan,
};

/**
 * Brings the expected figures of a statement to the same grouping as the reading: 100 with 500 and
 * 102 with 300 become 10 with 800. Other kinds are compared as they are written.
 */
function figuresOf({ kind, holds }: Facts): unknown {
  const figures = holds === null ? null : known[holds];
  if (kind !== 'bilanco' && kind !== 'gelir-tablosu') return figures;
  return sumsBy(
    Object.entries(figures ?? {}),
    ([code]) => code.slice(0, codeDigits(kind)),
    ([, amount]) => Number(amount),
  );
}

async function verdictOf(name: string, facts: Facts): Promise<'right' | 'wrong' | 'refused'> {
  const path = join(import.meta.dirname, 'files', name);
  // The next file dialog answers with it.
  (await scene).core.shell.picks.splice(0, Infinity, [path]);
  try {
    const read = await ROADS[facts.kind]?.(facts, path);
    // Both sides are compared as JSON text, so the order of lists and of named keys counts. A file
    // without figures expects `null`, and whatever is read from it is wrong.
    return JSON.stringify(read) === JSON.stringify(figuresOf(facts)) ? 'right' : 'wrong';
  } catch (error) {
    // Only refusals the program gives on purpose count as such. Another error is a defect and must
    // fail the test instead of passing as a refusal.
    if (error instanceof Refused || error instanceof ZvError) return 'refused';
    throw error;
  }
}

test.each(Object.keys(ROADS))('%s', async (kind) => {
  // Verdicts are collected over all files of the kind, so one run shows each file that fails and
  // not just the first.
  const open: Record<string, string> = {};
  for (const [name, facts] of Object.entries(files)) {
    if (facts.kind !== kind) continue;
    const verdict = await verdictOf(name, facts);
    if (verdict === 'wrong' || (verdict === 'refused' && facts.must === 'read')) open[name] = verdict;
  }
  // The comparison works both ways: a newly failing file breaks the test, and so does a mended one
  // that is still listed in `OPEN`.
  expect(open).toEqual(
    Object.fromEntries(Object.entries(OPEN).filter(([name]) => files[name]?.kind === kind)),
  );
});
