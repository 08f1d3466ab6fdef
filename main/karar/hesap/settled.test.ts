/*
 * Checks when a saved calculation warns that something behind it has changed. Each test saves
 * first, then changes a cheque, an offer or an exchange rate, and reads the calculation again,
 * because the warning arises on reading and not when the source is changed.
 */
import { expect, test } from 'vitest';
import { upsertFxRates } from '../../db/stores/kur/fx-rates.ts';
import { testCash } from '../../testing/test-cash.ts';

test('a saved calculation hears of the correction of the cheque or offer from which it was filled', async () => {
  const {
    owner: { call },
    companyId,
    bankId,
    cheque,
  } = await testCash();
  const { id: chequeId } = await cheque({ amountMinor: 100_000_00 });
  const terms = { companyId, bankId, currency: 'TRY', amountMinor: 50_000_00, termMonths: 12 };
  const { id: offerId } = await call('offers.create', { ...terms, nominalRate: '0.36' });

  const discount = {
    mode: 'cek_senet',
    faceValueMinor: 100_000_00,
    days: 5,
    rate: '0.4',
    sourceId: chequeId,
  };
  const loan = {
    principalMinor: 50_000_00,
    rate: '0.36',
    rateUnit: 'yillik',
    termMonths: 12,
    type: 'esit_taksit',
    tax: { customerType: 'ticari', mode: 'yok' },
  };
  // The second offer has no sourceId, so it adds nothing to the basis; the warning can come only
  // from the first.
  const offers = [{ ...loan, label: 'Deneme', sourceId: offerId }, loan];
  const save = async (request: { kind: 'iskonto' | 'kredi_karsilastirma'; input: Record<string, unknown> }) =>
    (await call('hesap.kaydet', { companyId, title: 'Hesap', request })).id;
  const ids = [
    await save({ kind: 'iskonto', input: discount }),
    await save({ kind: 'kredi_karsilastirma', input: { offers } }),
  ];
  // Takes the first warning of each calculation, since the note about a changed source is put in
  // front of the others.
  const changes = () =>
    Promise.all(ids.map(async (id) => (await call('hesap.getir', { id })).result?.warnings[0] ?? ''));
  expect(await changes()).toEqual(['', '']);
  const setStatus = async (status: 'tahsil_edildi' | 'portfoy') => {
    // The cheque is listed again before each change, to pass the version it has at that moment.
    const [{ id = '', version = 0 } = {}] = await call('cheques.list', { companyId });
    await call('cheques.setStatus', { companyId, id, version, status, reason: 'Tahsil' });
  };
  // Once it was collected, what was worked out for it is history.
  await setStatus('tahsil_edildi');
  // The status is not part of the compared text, and a collected cheque is still read like one in
  // the portfolio, so both sides stay equal.
  expect(await changes()).toEqual(['', '']);
  await setStatus('portfoy');

  const [held] = await call('cheques.list', { companyId });
  if (held) await call('cheques.update', { ...held, amountMinor: 90_000_00 });
  await call('offers.update', { ...terms, id: offerId, version: 1, nominalRate: '0.42' });
  // The cheque went from 100.000 to 90.000 with the same due date, and the offer's rate from 0.36
  // to 0.42, shown as %42,00.
  expect(await changes()).toEqual([
    expect.stringContaining('100.000,00 ₺, vadesi 20.01.2026 idi, bugün 90.000,00 ₺'),
    expect.stringContaining('faiz %42,00'),
  ]);
});

test('a saved conversion hears of the rate of its day that came in later, but not of later days’ rates', async () => {
  const { core, owner, repo } = await testCash();
  const rate = (rateDate: string, forexBuying: string, at: string) =>
    upsertFxRates(
      repo.db,
      [
        {
          currency: 'USD',
          unit: '1',
          rateDate,
          forexBuying,
          forexSelling: null,
          buying: null,
          selling: null,
          source: 'TCMB',
        },
      ],
      at,
    );
  // The only rate known at the time of saving is that of the day before, so 1.000 dollars are
  // converted at 43,10 to 43.100.
  rate('2026-01-14', '43.10', '2026-01-14T13:00:00.000Z');
  const input = {
    amountMinor: 1_000_00,
    from: 'USD',
    to: 'TRY',
    date: '2026-01-15',
    field: 'forexBuying',
  } as const;
  const { id } = await owner.call('hesap.kaydet', { title: 'Kur', request: { kind: 'kur', input } });
  core.setNow('2026-01-17T14:00:00.000Z');
  const warnings = async () => (await owner.call('hesap.getir', { id })).result?.warnings ?? [];
  // Taken as the yardstick, so the next check is about what the new rate adds and not about
  // warnings that were there already.
  const before = await warnings();
  // This rate is newer than the save but belongs to the 16th, after the day asked for, so it must
  // not count.
  rate('2026-01-16', '45.10', '2026-01-16T13:00:00.000Z');
  expect(await warnings()).toEqual(before);
  // The rate of the 15th itself arrives after the save. It replaces the one of the 14th and gives
  // 1.000 × 44,10 = 44.100.
  rate('2026-01-15', '44.10', '2026-01-17T13:00:00.000Z');
  expect((await warnings())[0]).toContain('43.100,00 ₺ idi, bugün 44.100,00 ₺');
});
