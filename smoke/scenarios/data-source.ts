// An accounting program's SQL Server, from the first connection to the check against one's own records.

import { fakeBakBytes } from '#main/testing/sql/fake-tools.ts';
import {
  FIXTURE_DATABASE,
  FIXTURE_MAPPING,
  fixtureServer,
  WRITER_PERMISSIONS,
} from '#main/testing/sql/fixture-server.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { pickFixture, pickText } from '../actions/uploads.ts';
import { mizanCsv } from '../fixtures/trial-balance.ts';
import { fakeAccountingServer } from '../scene/accounting-server.ts';
import { newPeriod } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';

/**
 * Both sources reach the same server and differ only in the user name. What a login may do is
 * decided by the permissions of the fake server, not by this object.
 */
const connectionOf = (username: string) => ({
  host: '127.0.0.1',
  instance: 'ZIRVE',
  database: FIXTURE_DATABASE,
  username,
  password: 'sahte-sunucu',
  encrypt: true,
  trustCert: true,
});

/**
 * The "as const" keeps the two rules as literal types, while the dates stay plain strings. The
 * trial balance uses the whole range; the sync takes only the rules, since its dates come with the
 * period.
 */
const YEAR = {
  periodStart: '2026-01-01',
  periodEnd: '2026-12-31',
  ...({ openingRule: 'devir', closingRule: 'haric' } as const),
};

/** The server's vouchers added up by hand, without those that close the year. */
const EXCEL = mizanCsv([
  { accountCode: '100.01', accountName: 'Merkez Kasa', debitBalance: 10_000, creditBalance: 0 },
  { accountCode: '102.01', accountName: 'Deneme Bankası', debitBalance: '82749.75', creditBalance: 0 },
  { accountCode: '120', accountName: 'Alıcılar', debitBalance: '60000.6', creditBalance: 0 },
  { accountCode: '391', accountName: 'Hesaplanan KDV', debitBalance: 0, creditBalance: '10000.1' },
  { accountCode: '500', accountName: 'Sermaye', debitBalance: 0, creditBalance: 100_000 },
  { accountCode: '600', accountName: 'Yurt İçi Satışlar', debitBalance: 0, creditBalance: '50000.5' },
  { accountCode: '770', accountName: 'Genel Yönetim Giderleri', debitBalance: '7250.25', creditBalance: 0 },
]);

/** A login that may write is turned away; one that only reads gives the year's trial balance to the kuruş. */
export async function smokeKaynakStep(scene: Scene): Promise<void> {
  // The order matters: the writer is refused first, then the server's permissions change, then the
  // reader is accepted, mapped and verified, and the check against the company's records comes
  // last because it needs the saved mapping.
  const { companyId, core } = scene.stage;
  const { server } = fakeAccountingServer(scene, fixtureServer({ permissions: WRITER_PERMISSIONS }));
  const create = async (name: string, username: string) =>
    (
      await scene.call('kaynak.olustur', {
        companyId,
        name,
        program: 'zirve',
        connection: connectionOf(username),
      })
    ).id;
  const test = (sourceId: string) =>
    scene.call('kaynak.test', { companyId, sourceId, jobId: scene.jobId('test') });

  const writerId = await create('Smoke Zirve (yazma yetkili)', 'smoke_kullanici');
  const refused = await test(writerId);
  scene.check(
    'yazabilen giriş reddedildi',
    [refused.rejected, refused.message.includes('salt okunur değil')],
    [true, true],
  );
  // The call goes to the router itself because a refusal is expected and has to be looked at. If
  // the discovery went through, the value would be true instead of { rejected: true }, and the
  // check would fail.
  const blocked = await core.router.dispatch('kaynak.kesif', {
    sourceId: writerId,
    jobId: scene.jobId('kesif'),
  });
  scene.check('yazabilen giriş keşif yapamadı', blocked.ok || blocked.error.details, { rejected: true });

  // The same server now stops reporting the writer's permissions. This has to stand after the
  // checks of the refusal and before the second source is tested, or the reader would meet the
  // writer's rights.
  server.permissions = undefined;
  const sourceId = await create('Smoke Zirve', 'zevra_okuyucu');
  scene.check('okuyan giriş kabul edildi', (await test(sourceId)).readOnly);
  await mapTables(scene, sourceId);
  await verifyTrialBalance(scene, { sourceId, ...YEAR });

  // The call below names no file, so the backup must be lined up before it. Its content differs
  // from that of the window scenario, and the expected digest holds for 'smoke' alone.
  pickFixture(scene, 'smoke-zirve.bak', fakeBakBytes('smoke'));
  const backup = await scene.call('kaynak.yedekSec', { companyId, jobId: scene.jobId('yedek') });
  if (backup.status !== 'ok') throw new Error('Yedek seçilemedi.');
  const { format, sha256 } = backup.session;
  scene.check('yedeğin biçimi', format.format, 'mtf_bak');
  // The constant stands further down in the module, but it is read only when the step runs, after
  // the module has been evaluated.
  scene.check('yedeğin özeti', sha256, BACKUP_SHA256);
  await smokeCaprazStep(scene, sourceId);
}

/** sha256sum of "TAPE", sixty zero bytes and "smoke". */
const BACKUP_SHA256 = 'e0f55d00e071cd40af54ee0ab34a1e72ed9a6abe3df222ebccceb0ea20a175df';

/**
 * Saves the mapping under the source. The later preview, comparison and sync send only the
 * source's id and no mapping, so they depend on this having run.
 */
async function mapTables(scene: Scene, sourceId: string): Promise<void> {
  const { companyId } = scene.stage;
  const { tables, suggestions } = await scene.call('kaynak.kesif', {
    sourceId,
    jobId: scene.jobId('kesif'),
  });
  scene.check('keşif', [tables.length, suggestions.lines[0]?.table], [3, 'FISSATIR']);
  const sources = await scene.call('kaynak.liste', { companyId });
  // The save has to name a version, so it is read from the list just before instead of being
  // assumed. The list also holds the refused source, hence the search by id.
  const version = sources.find(({ id }) => id === sourceId)?.version ?? 0;
  await scene.call('kaynak.eslemeKaydet', {
    sourceId,
    version,
    name: 'Smoke eşlemesi',
    mapping: FIXTURE_MAPPING,
  });
}

/**
 * The job id is left out because the preview and the comparison cover the same range but each
 * needs a job id of its own.
 */
type Range = Omit<OperationInput<'kaynak.mizanOnizle'>, 'jobId'>;

/**
 * Checks the year twice, by its totals and then line by line against EXCEL. The debits are 10.000
 * + 82.749,75 + 60.000,60 + 7.250,25 = 160.000,60, so the lines of the main accounts must not be
 * added a second time.
 */
async function verifyTrialBalance(scene: Scene, range: Range): Promise<void> {
  const preview = await scene.call('kaynak.mizanOnizle', { ...range, jobId: scene.jobId('onizleme') });
  const { lines, totals } = preview;
  // Seven accounts, and the main accounts of two.
  scene.check('önizlenen mizan', [lines.length, totals.debitBalance.value], [9, '160000.6']);
  pickText(scene, 'kaynak-mizan.csv', EXCEL);
  const verified = await scene.call('kaynak.excelDogrula', { ...range, jobId: scene.jobId('excel') });
  if (verified.status !== 'ok') throw new Error('Excel mizanı seçilemedi.');
  // Seven accounts are compared although the preview has nine lines, since EXCEL lists no main
  // accounts for 100.01 and 102.01.
  const { summary, profileVerified } = verified.comparison;
  scene.check('Excel mizanıyla fark', [summary.compared, summary.zero, profileVerified], [7, true, true]);
}

/** What the accounting program says, beside what the company recorded here. */
async function smokeCaprazStep(scene: Scene, sourceId: string): Promise<void> {
  const { companyId } = scene.stage;
  const periods = await scene.call('periods.list', { companyId });
  // A period of 2026 counts only if it spans twelve months; a shorter interim one is passed over
  // and a new period is made.
  const periodId =
    periods.find(({ year, interimMonths }) => year === 2026 && interimMonths === 12)?.id ??
    (await newPeriod(scene, companyId, 2026));
  const { openingRule, closingRule } = YEAR;
  const { sync, trialBalanceId } = await scene.call('kaynak.senkron', {
    sourceId,
    periodId,
    openingRule,
    closingRule,
    force: true,
    jobId: scene.jobId('senkron'),
  });
  scene.check('senkron', [sync.status, trialBalanceId !== null], ['basarili', true]);
  const { comparisons, items } = await scene.call('kaynakCapraz.ozet', { companyId });
  // A key that is missing gives three undefined values, so the check fails and shows them instead
  // of the step breaking off.
  const compared = (name: string) => {
    const found = comparisons.find(({ key }) => key === name);
    return [found?.accounting.value, found?.recorded.value, found?.status];
  };
  // The ledger came with the vouchers; the bank's balance was never entered here.
  scene.check('alıcılar', compared('receivables'), ['60000.6', '60000.6', 'uyumlu']);
  // The 82.749,75 is the debit of account 102.01. Without a recorded balance the recorded side
  // stays null and the status says that no comparison was possible, not that the two differ.
  scene.check('banka', compared('bank'), ['82749.75', null, 'karsilastirilamadi']);
  const loans = items.find(({ key }) => key === 'loansShort')?.total;
  scene.check('mizanda olmayan kredi sıfır sayılmaz', [loans?.value, loans?.status], [null, 'eksik']);
}
