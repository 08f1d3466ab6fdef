/*
 * Tries every registered operation as four callers who must be turned away: one without a session,
 * one with a locked session, one without permissions and one without the company. Each input is
 * built from the contract's own schema, so an operation is covered as soon as the registry holds
 * it. The first test proves these inputs valid, since a call refused for its input would say
 * nothing about access. Each test has a core of its own, in which the owner has made a company and
 * a period.
 */
import { expect, test } from 'vitest';
import { isPermission } from '#shared/access/permissions.ts';
import type { ProcedureContract } from '#shared/contracts/define.ts';
import { allContracts } from '#shared/contracts/registry.ts';
import { sampleInput } from '../testing/sample-input.ts';
import { testCore } from '../testing/test-core.ts';
import { companyOfCall, companyOfPeriod } from './call-targets.ts';

/** Fields for the rules that no sample meets by itself; a value that its field refuses only asks for the field's sample. */
const FIELDS: Readonly<Record<string, object>> = {
  'bildirim.sessizSaatlerGuncelle': { start: '22:00' },
  'argeInd.donemKaydet': { periodKind: 'gecici' },
  'argeInd.projeBagiKaydet': { centerId: '0'.repeat(26) },
  'covenants.create': { metricCode: 'CARI_ORAN' },
  'covenants.update': { metricCode: 'CARI_ORAN' },
  'denetim.yanitKaydet': { periodLabel: '2025', months: [], month: '2025-06' },
  'tahsilatSozu.ekle': { unvan: 'Demir' },
  'hesap.karsilastir': { ids: ['0'.repeat(26), '1'.repeat(26)] },
  'hesap.kaydet': { request: { kind: 'taksit', input: { mode: 'fiyat' } } },
  'kaynak.eslemeKaydet': { debit: 'borc', credit: 'alacak', date: 'tarih' },
  'kdvIadeDosya.disaAktar': { donem: '2025-06' },
  'kdvIadeDosya.hazirla': { donem: '2025-06' },
  'kur.manualEntry': { forexSelling: '41' },
  'kpiAlarm.ekle': { threshold: '1' },
  'kpiAlarm.guncelle': { threshold: '1' },
  'rapor.exportTable': { rows: [] },
  'settings.updateSession': { idleLockMinutes: 15 },
  'vergiHesap.adat': { kaynak: 'muavin', muavin: {} },
  'vergiHesap.indirimliKv': { donem: '2025' },
  'vergiHesap.tesvik': { program: '' },
  'karar.forecastRun': { manual: {} },
  'forecastScenarios.save': { manual: {} },
};

/** Every operation of the program meets the same intruders, also the one that is added tomorrow. */
async function coreWithForeignCompany() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const company = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const period = await owner.call('periods.create', { companyId: company.id, year: 2025, interimMonths: 12 });
  // The company's id also stands under `id`, so a contract that names its company by that field
  // alone points at Ada too.
  const ids = { id: company.id, companyId: company.id, periodId: period.id };
  // The entry in FIELDS is spread last and wins over the shared ids; without an entry, undefined
  // is spread, which adds nothing.
  const inputOf = (contract: ProcedureContract) =>
    sampleInput(contract.input, { ...ids, ...FIELDS[contract.name] });
  // A call that gets through gives 'ok', which the comparisons then show as a wrong value beside
  // the expected code.
  const answer = async (contract: ProcedureContract) => {
    const result = await core.router.dispatch(contract.name, inputOf(contract));
    return result.ok ? 'ok' : result.error.code;
  };
  return { core, inputOf, answer };
}

const contracts: readonly ProcedureContract[] = allContracts;

test('every operation gets an input that it accepts, or these attempts would prove nothing', async () => {
  const { inputOf } = await coreWithForeignCompany();
  const refused = contracts.filter((contract) => !contract.input.safeParse(inputOf(contract)).success);
  expect(refused.map(({ name }) => name)).toEqual([]);
});

test('without a session only what is open to all answers', async () => {
  const { core, answer } = await coreWithForeignCompany();
  // The setup leaves the owner signed in; without this line the calls would run with his rights.
  core.sessions.end('cikis');
  // The name stands on both sides, so a failure tells which operation answered.
  for (const contract of contracts.filter(({ permission }) => permission !== 'public'))
    expect([contract.name, await answer(contract)]).toEqual([contract.name, 'OTURUM_YOK']);
});

test('a locked session answers only what belongs to the lock screen', async () => {
  const { core, answer } = await coreWithForeignCompany();
  core.sessions.lock();
  for (const contract of contracts) {
    if (contract.permission === 'public' || contract.allowWhenLocked) continue;
    expect([contract.name, await answer(contract)]).toEqual([contract.name, 'OTURUM_YOK']);
  }
});

test('a user without the permission is refused', async () => {
  const { core, answer } = await coreWithForeignCompany();
  // The role counts as much as the empty list: `holdsPermission` grants the owner everything.
  await core.signedIn('izleyici', { permissions: [] });
  for (const contract of contracts) {
    if (!isPermission(contract.permission) || contract.permission === 'read') continue;
    expect([contract.name, await answer(contract)]).toEqual([contract.name, 'YETKI_YOK']);
  }
});

test('a user with every right but without the company reaches nothing of it', async () => {
  const { core, inputOf, answer } = await coreWithForeignCompany();
  await core.signedIn('yonetici', { allCompanies: false });
  const { db } = core.database;
  // Keeps the calls whose company follows from the input itself or from the period that it names.
  const named = contracts.filter((contract) => {
    const input = contract.input.parse(inputOf(contract));
    return companyOfCall(contract, input) || companyOfPeriod(contract, input, db);
  });
  // With an empty list the loop below would pass without a single call.
  expect(named.length).toBeGreaterThan(10);
  for (const contract of named)
    expect([contract.name, await answer(contract)]).toEqual([contract.name, 'YETKI_YOK']);
});
