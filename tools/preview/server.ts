import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { extname } from 'node:path';
import { json } from 'node:stream/consumers';
import type { Emit } from '#main/router/context.ts';
import { atlasOpenPeriodLines, atlasPreviousOpenPeriodLines } from '#main/samples/atlas-lines.ts';
import { type TestCore, testCore } from '#main/testing/test-core.ts';
import type { CallContext } from '#shared/contracts/result.ts';
import type { BookEntryKind } from '#shared/defter/entries.ts';
import type { ParsedMizanLine } from '#shared/tablolar/lines/parsed-mizan.ts';
import { formatNumber } from '#shared/text/display.ts';
import { buildWindow } from './window.ts';

const MIME_TYPES: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.woff2': 'font/woff2',
  '.svg': 'image/svg+xml',
};

interface BridgeCall {
  name: string;
  payload: unknown;
  context?: CallContext;
}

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
async function addBookCompanies({ request }: TestCore): Promise<void> {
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
    const rows = months.flatMap((month) => [
      entry(month, income, 'Aylık hasılat', 90_000_00 + Number(month) * 5_000_00),
      entry(month, 'gider', 'İşyeri kirası', 25_000_00),
      ...(company === shop ? [entry(month, 'emtia_alis', 'Toptan alış', 40_000_00)] : []),
    ]);
    await request('defter.kayitEkle', { companyId, periodId: period.id, rows });
  }
}

/** The test core with a sample company and the analyses of two years, its owner signed in. */
async function sampleCore(emit: Emit) {
  const core = await testCore({ emit, onDisk: true });
  const password = 'onizleme-parolasi';
  await core.request('auth.setupOwner', {
    username: 'ayse',
    displayName: 'Ayşe Yılmaz',
    password,
    passwordConfirm: password,
  });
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
  for (const { year, lines } of books) {
    const period = await core.request('periods.create', { companyId: id, year, interimMonths: 12 });
    await core.request('analiz.baslat', {
      trialBalanceId: (await core.request('analizYukleme.elleGiris', mizanOf(id, period.id, lines))).id,
      jobId: `onizleme-${year}`,
    });
  }
  await core.request('companies.create', { code: 'DENIZ', name: 'Deniz Gıda Sanayi Ltd. Şti.' });
  await addBookCompanies(core);
  const rates = { USD: '41,9277', EUR: '48,7312', GBP: '56,2051' };
  for (const [currency, forexSelling] of Object.entries(rates))
    await core.request('kur.manualEntry', { rateDate: '2026-01-15', currency, forexSelling });
  return core;
}

/** Serves the real window against the test core, on the loopback address only; `picks` answer its file dialogs. */
export async function startPreview(
  port = 0,
  picks: readonly string[] = [],
): Promise<{ url: string; close(): void }> {
  const pages = new Set<ServerResponse>();
  const core = sampleCore((event, payload) => {
    for (const page of pages) page.write(`event: ${event}\ndata: ${JSON.stringify(payload)}\n\n`);
  });
  core.then(({ shell }) => shell.picks.push(...picks.map((path) => [path])));
  let files = buildWindow();
  let loaded = false;

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const path = request.url ?? '/';
    if (path === '/zv/invoke') {
      const { name, payload, context } = (await json(request)) as BridgeCall;
      response.end(JSON.stringify(await (await core).router.dispatch(name, payload, context)));
    } else if (path === '/zv/events') {
      response.writeHead(200, { 'Content-Type': 'text/event-stream' }).flushHeaders();
      pages.add(response);
      response.on('close', () => pages.delete(response));
    } else {
      // Every load of the page shows the sources as they stand now.
      if (path === '/' && loaded) files = buildWindow();
      loaded = true;
      const name = path === '/' ? 'index.html' : path.slice(1);
      const body = (await files).get(name);
      response.writeHead(body ? 200 : 204, { 'Content-Type': MIME_TYPES[extname(name)] ?? '' }).end(body);
    }
  }

  const server = createServer((request, response) => {
    answer(request, response).catch((error) => response.writeHead(500).end(String(error)));
  });
  await new Promise<void>((resolve) => server.listen(port, '127.0.0.1', resolve));
  const address = server.address();
  if (!address || typeof address === 'string') throw new Error('Önizleme açılamadı.');
  return {
    url: `http://127.0.0.1:${address.port}/`,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}
