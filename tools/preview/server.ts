/*
 * Builds a sample database and serves the program's window over HTTP, with the router behind it.
 * sampleCore creates the owner first, opens the modules, then adds companies, books and the
 * records of the imported helpers; startPreview begins this without waiting and answers requests
 * meanwhile. Page calls go through /zv/invoke to the router, events travel back over /zv/events,
 * and other paths are looked up in the built window files. The open event streams, the core
 * promise and the current build are shared by all requests of one server.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { extname } from 'node:path';
import { json } from 'node:stream/consumers';
import { atlasOpenPeriodLines, atlasPreviousOpenPeriodLines } from '#main/calistirma/samples/atlas-lines.ts';
import { findById } from '#main/db/history/save.ts';
import { trialBalances } from '#main/db/schema/index.ts';
import { insertJournalLines } from '#main/db/stores/belge/journal-lines.ts';
import { getFiscalPeriod } from '#main/db/stores/sirket/periods.ts';
import { setKaynakTestHooks } from '#main/kaynak/runtime.ts';
import type { Emit } from '#main/router/context.ts';
import { testCopies } from '#main/testing/sql/book-copy.ts';
import { expenseTable, incomeTable } from '#main/testing/sql/data-files.ts';
import { FakeSqlDriver } from '#main/testing/sql/fake-server.ts';
import { testBooks } from '#main/testing/test-books.ts';
import { type TestCore, testCore } from '#main/testing/test-core.ts';
import { addPortfolio } from '#main/testing/test-portfolio.ts';
import { OPTIONAL_MODULES } from '#shared/access/modules.ts';
import { PERMISSIONS } from '#shared/access/permissions.ts';
import type { BookEntryKind } from '#shared/analiz/defter/entries.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type { CallContext } from '#shared/contracts/result.ts';
import { formatNumber } from '#shared/text/display.ts';
import { DEFAULT_CLOSED_MENU_GROUPS } from '#shared/yonetim/interface/menu.ts';
import { framePage } from '#shell/window/page-scripts.ts';
import { addCashRecords } from './cash.ts';
import { addCurrencySales } from './currency-sales.ts';
import { addCustomerRecords } from './customers.ts';
import { addExemptions } from './exemptions.ts';
import { addFormationProcesses } from './incentives.ts';
import { addInvestments } from './investments.ts';
import { addKosgebFiles } from './kosgeb-files.ts';
import { addLegislation } from './legislation.ts';
import { addSampleOffice } from './office.ts';
import { addResearch } from './research.ts';
import { addStartups } from './startups.ts';
import { addSupportFiles } from './support-files.ts';
import { addSupports } from './supports.ts';
import { addTechnopark } from './technopark.ts';
import { buildWindow } from './window.ts';
import { addYmmFile } from './ymm-file.ts';

const MIME_TYPES: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.woff2': 'font/woff2',
  '.svg': 'image/svg+xml',
};

/** Followed by a route, it shows the screen in the program's own frame, below the menu bar. */
const FRAME_PATH = '/.pencere?';

/**
 * The JSON body that a page posts to /zv/invoke; its three fields are handed to the router's
 * dispatch in this order. The type is asserted when the body is read, not checked there.
 */
interface BridgeCall {
  name: string;
  payload: unknown;
  context?: CallContext;
}

/**
 * Turns parsed trial balance lines into the input of the manual entry call, which gets the
 * balances as display text from formatNumber. Other fields of a line are dropped.
 */
const mizanOf = (companyId: string, periodId: string, lines: readonly ParsedMizanLine[]) => ({
  companyId,
  periodId,
  rows: lines.map(({ accountCode, accountName, debitBalance, creditBalance }) => ({
    accountCode,
    accountName,
    debit: formatNumber(debitBalance),
    credit: formatNumber(creditBalance),
  })),
});

/** Two companies without a trial balance: a shop and a self-employed adviser, each with a year's entries. */
async function addBookCompanies(core: TestCore): Promise<void> {
  const { request } = core;
  const shop = {
    code: 'KIRTASIYE',
    name: 'Işık Kırtasiye',
    companyType: 'SAHIS',
    bookType: 'isletme',
  } as const;
  const adviser = {
    code: 'DANISMAN',
    name: 'Elif Tan Danışmanlık',
    companyType: 'SERBEST_MESLEK',
    bookType: 'serbest_meslek',
  } as const;
  for (const company of [shop, adviser]) {
    const { id: companyId } = await request('companies.create', company);
    const period = await request('periods.create', { companyId, year: 2025, interimMonths: 12 });
    const months = Array.from({ length: 12 }, (_, index) => String(index + 1).padStart(2, '0'));
    // Amounts are in hundredths and VAT is a fifth of the net, so the amounts used here must be
    // divisible by five to stay whole. Withholding applies to the kind 'gelir' alone, which leaves
    // the shop's sales at zero. December is the one month not yet collected.
    const entry = (month: string, kind: BookEntryKind, description: string, amountMinor: number) => ({
      entryDate: `2025-${month}-15`,
      documentNo: null,
      documentType: 'fatura' as const,
      kind,
      expenseCategory: kind === 'gider' ? ('kira' as const) : null,
      description,
      amountMinor,
      vatRate: '0.2',
      vatMinor: amountMinor / 5,
      withholdingMinor: kind === 'gelir' ? amountMinor / 5 : 0,
      collected: month !== '12',
    });
    const income = company === shop ? 'emtia_satis' : 'gelir';
    // Income rises by 5,000.00 a month, from 95,000.00 in January to 150,000.00 in December. The
    // shop also buys goods, so it has 36 rows and the adviser 24.
    const rows = months.flatMap((month) => [
      entry(month, income, 'Aylık hasılat', 90_000_00 + Number(month) * 5_000_00),
      entry(month, 'gider', 'İşyeri kirası', 25_000_00),
      ...(company === shop ? [entry(month, 'emtia_alis', 'Toptan alış', 40_000_00)] : []),
    ]);
    await request('defter.kayitEkle', { companyId, periodId: period.id, rows });
    if (company === adviser) addProgramCopy(core, companyId, months);
  }
}

/** The book as an accounting program has it, in a restored copy. */
function addProgramCopy({ database, router }: TestCore, companyId: string, months: readonly string[]): void {
  // Works in whole currency units, unlike the entries above, which are in hundredths. January's
  // fee is 95,000 net, 19,000 VAT and 114,000 in total. The order of the array is the column order
  // of the tables.
  const record = (month: string, net: number, rate: number, withheld: number | null) => {
    const vat = (net * rate) / 100;
    return [`2025-${month}-15`, Number(month), net, vat, net + vat, rate, withheld];
  };
  const fees = months.map((month) => record(month, 90_000 + Number(month) * 5_000, 20, 18_000));
  const rents = months.map((month) => record(month, 25_000, 20, null));
  // Each table gets a row that the entered book does not have. The income row is written by hand
  // because its total of 12,345,000 is not its net of 12,345,678.9 plus VAT, which record would
  // produce; it also ends before rate and withholding. The expense row uses 10 percent: 130,000
  // net gives 13,000 VAT.
  const tables = [
    incomeTable([...fees, ['2025-06-30', 6, 12_345_678.9, 0, 12_345_000]]),
    expenseTable([...rents, record('02', 130_000, 10, null)]),
  ];
  // Puts a fake SQL driver holding the two tables on this router before the copy is restored.
  setKaynakTestHooks(router, { driver: new FakeSqlDriver({ tables }) });
  const { source, restore } = testCopies(database);
  restore(source(companyId), 'onizleme');
}

/** A short journal for a period: the cash account is overdrawn in March. */
function addJournal({ database }: TestCore, trialBalanceId: string): void {
  const books = testBooks(database);
  const mizan = findById(database, trialBalances, trialBalanceId);
  // A missing trial balance and a missing period both end in the same error below, so the journal
  // is not written without a period.
  const period = mizan && getFiscalPeriod(database.db, mizan.periodId);
  if (!period) throw new Error('Önizleme dönemi yok.');
  // Each voucher is date, debit account, credit account, amount and text. Cash starts at
  // 250,000.00, falls to 160,000.00 in February and to -25,500.50 on 3 March, and the receipt of
  // 12,345,678.90 on 28 March lifts it again. Reordering or changing the first three amounts can
  // remove the overdraft.
  const vouchers = [
    ['2025-01-01', '100.01', '500.01', 250_000_00, 'Açılış'],
    ['2025-02-14', '770.04', '100.01', 90_000_00, 'Büro kirası ve ortak giderler'],
    ['2025-03-03', '131.01', '100.01', 185_500_50, 'Ortağa kasadan ödeme'],
    ['2025-03-28', '100.01', '120.01', 12_345_678_90, 'Müşteriden nakit tahsilat'],
  ] as const;
  // Each voucher becomes a debit line and a credit line of the same amount, so the journal
  // balances. Row numbers run on across vouchers: the second one, at index 1, gets 3 and 4. The
  // side is found by comparing account codes, so the two codes of a voucher must differ. Index 0
  // is falsy, which makes the first voucher the opening.
  const lines = vouchers.flatMap(([txDate, debit, credit, amount, description], index) =>
    [debit, credit].map((accountCode) => ({
      txDate,
      accountCode,
      description,
      rowNo: index * 2 + (accountCode === debit ? 1 : 2),
      voucherNo: String(index + 1),
      voucherType: index ? 'Mahsup' : 'Açılış',
      lineClass: index ? ('normal' as const) : ('acilis' as const),
      mainCode: accountCode.slice(0, 3),
      debitMinor: accountCode === debit ? amount : 0,
      creditMinor: accountCode === credit ? amount : 0,
      inTrialBalance: true,
    })),
  );
  // The import record comes first because its id is needed to store the lines. Line and voucher
  // counts follow the data, but openingCount and the two dates are written out: two lines of the
  // opening voucher, and the first and last voucher dates.
  const { id } = books.journalImport(period, 0, {
    trialBalanceId,
    lineCount: lines.length,
    mizanLineCount: lines.length,
    voucherCount: vouchers.length,
    openingCount: 2,
    firstDate: '2025-01-01',
    lastDate: '2025-03-28',
  });
  insertJournalLines(database.db, id, lines);
}

/** Opens what a new installation keeps closed, so that every screen can be seen. */
async function openOptionalModules({ request }: TestCore): Promise<void> {
  // Takes the first user listed, so the owner has to be set up before this runs; an empty list is
  // an error.
  const [owner] = await request('users.list', {});
  if (!owner) throw new Error('Önizleme kullanıcısı yok.');
  // The version just read is sent back with the change. All permissions are copied into a new
  // array, and each optional module gets an explicit override.
  await request('users.setPermissions', {
    id: owner.id,
    version: owner.version,
    permissions: [...PERMISSIONS],
    moduleOverrides: OPTIONAL_MODULES.map((moduleId) => ({ moduleId, enabled: true })),
  });
  for (const groupId of DEFAULT_CLOSED_MENU_GROUPS) await request('menu.update', { groupId, enabled: true });
}

/** The test core with a sample company and the analyses of two years, its owner signed in. */
async function sampleCore(emit: Emit) {
  const core = await testCore({ emit, onDisk: true, seeded: true });
  // Keeps the original file picker, since a sample may put its own in place; it is put back at the
  // end.
  const { pickFile } = core.deps;
  const password = 'onizleme-parolasi';
  await core.request('auth.setupOwner', {
    username: 'ayse',
    displayName: 'Ayşe Yılmaz',
    password,
    passwordConfirm: password,
  });
  await openOptionalModules(core);
  // The id of this company is what nearly all the sample helpers below receive.
  const { id } = await core.request('companies.create', {
    code: 'ADA',
    name: 'Ada Ticaret A.Ş.',
    naceCode: '46.51',
    naceOnerisi: { source: 'vergi_levhasi', detail: 'Vergi levhası 2025' },
  });
  const books = [
    { year: 2024, lines: atlasPreviousOpenPeriodLines() },
    { year: 2025, lines: atlasOpenPeriodLines() },
  ];
  // For each year the period comes first, then its trial balance, then the analysis, as each call
  // needs the id from the one before. The awaits also keep 2024 ahead of 2025.
  for (const { year, lines } of books) {
    const period = await core.request('periods.create', { companyId: id, year, interimMonths: 12 });
    const mizan = await core.request('analizYukleme.elleGiris', mizanOf(id, period.id, lines));
    await core.request('analiz.baslat', { trialBalanceId: mizan.id, jobId: `onizleme-${year}` });
    // The journal's vouchers are dated 2025, so it belongs to that year's trial balance alone.
    if (year === 2025) addJournal(core, mizan.id);
  }
  await core.request('companies.create', { code: 'DENIZ', name: 'Deniz Gıda Sanayi Ltd. Şti.' });
  await addBookCompanies(core);
  await addPortfolio(core.request, id);
  // Rates are text with a decimal comma, as they would be typed in.
  const rates = { USD: '41,9277', EUR: '48,7312', GBP: '56,2051' };
  for (const [currency, forexSelling] of Object.entries(rates))
    await core.request('kur.manualEntry', { rateDate: '2026-01-15', currency, forexSelling });
  await addLegislation(core);
  await addCashRecords(core, id);
  await addCustomerRecords(core, id);
  await addSampleOffice(core, id);
  await addExemptions(core, id);
  await addResearch(core, id);
  await addSupports(core, id);
  await addSupportFiles(core, id);
  await addTechnopark(core, id);
  await addKosgebFiles(core, id);
  await addFormationProcesses(core, id);
  await addInvestments(core, id);
  await addCurrencySales(core, id);
  await addStartups(core, id);
  await addYmmFile(core, id);
  // The samples' own files no longer answer the dialogs.
  core.deps.pickFile = pickFile;
  return core;
}

/** Serves the real window against the test core, on the loopback address only; `picks` answer its file dialogs. */
export async function startPreview(
  port = 0,
  picks: readonly string[] = [],
): Promise<{ url: string; frameUrl(route: string): string; close(): void }> {
  // The responses of pages that listen for events; one is added when its stream opens and removed
  // when it closes.
  const pages = new Set<ServerResponse>();
  // This is a promise and is not awaited here, so the server can listen while the samples are
  // still being made; calls to the router wait for it. An event goes to each open page as one data
  // line ended by a blank line, which works because JSON.stringify escapes line breaks inside the
  // text.
  const core = sampleCore((event, payload) => {
    for (const page of pages) page.write(`event: ${event}\ndata: ${JSON.stringify(payload)}\n\n`);
  });
  // Each path is wrapped in a list of its own, so it answers one dialog with one file, in the
  // order given. They are queued once the core is ready, after the samples have used the dialogs.
  core.then(({ shell }) => shell.picks.push(...picks.map((path) => [path])));
  // Building starts at once and the first load of the page uses this result. Later loads replace
  // the promise, and requests for scripts and styles then wait for the newer build.
  let files = buildWindow();
  let loaded = false;

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const path = request.url ?? '/';
    if (path === '/zv/invoke') {
      const { name, payload, context } = (await json(request)) as BridgeCall;
      response.end(JSON.stringify(await (await core).router.dispatch(name, payload, context)));
    } else if (path.startsWith(FRAME_PATH)) {
      // The first decoding undoes what frameUrl did. The route may still hold percent escapes, so
      // it is decoded again before encodeURI; otherwise %C4%B1 would turn into %25C4%25B1.
      const route = decodeURIComponent(path.slice(FRAME_PATH.length));
      const { headers, body } = framePage({
        title: 'Zevra',
        url: `/#${encodeURI(decodeURI(route))}`,
        backgroundColor: 'transparent',
      });
      response.writeHead(200, headers).end(body);
    } else if (path === '/zv/events') {
      // Sending the headers at once lets the page see the stream as open before there is an event.
      // The response is not ended here, because later events are written to it.
      response.writeHead(200, { 'Content-Type': 'text/event-stream' }).flushHeaders();
      pages.add(response);
      response.on('close', () => pages.delete(response));
    } else {
      // Every load of the page shows the sources as they stand now.
      if (path === '/' && loaded) files = buildWindow();
      // Set by a request for any file that reaches this branch, not just by the page itself.
      loaded = true;
      const name = path === '/' ? 'index.html' : path.slice(1);
      // Looks up the exact name in the build result, so the disk is not read for a request. A
      // query string would count as part of the name.
      const body = (await files).get(name);
      // An unknown name is answered with 204 and no body, and an extension outside the table gets
      // an empty content type.
      response.writeHead(body ? 200 : 204, { 'Content-Type': MIME_TYPES[extname(name)] ?? '' }).end(body);
    }
  }

  // The handler is asynchronous and createServer does not wait for its promise, so a failure is
  // caught here and sent as text with status 500. That includes a sample core that could not be
  // built.
  const server = createServer((request, response) => {
    answer(request, response).catch((error) => response.writeHead(500).end(String(error)));
  });
  // After a long calculation a caller would find the connection closed that it means to use again.
  server.keepAliveTimeout = 0;
  // With port 0 the system picks a free port, which is known once the server listens.
  await new Promise<void>((resolve) => server.listen(port, '127.0.0.1', resolve));
  // Node gives a string for a pipe and null when nothing is listening; the check leaves the object
  // form, whose port goes into both addresses below.
  const address = server.address();
  if (!address || typeof address === 'string') throw new Error('Önizleme açılamadı.');
  return {
    url: `http://127.0.0.1:${address.port}/`,
    // The route is encoded as a whole, so that its own slashes, question marks and hashes stay
    // part of the text after FRAME_PATH.
    frameUrl: (route) => `http://127.0.0.1:${address.port}${FRAME_PATH}${encodeURIComponent(route)}`,
    close() {
      // This stops new connections but leaves existing ones, and an event stream does not end by
      // itself. The next call cuts those too, so that the server can finish closing.
      server.close();
      server.closeAllConnections();
    },
  };
}
