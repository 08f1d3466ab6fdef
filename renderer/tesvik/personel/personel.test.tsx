/*
 * Tests the staff and wage screens at three depths. The first test calls the form conversion
 * directly, the second renders the day grid and asks for an issue badge, and the third drives the
 * whole app against a test core, from the typed wage to the saved run. The last one fakes the
 * clock, which is why the real one is restored after each test.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, test, vi } from 'vitest';
import { testBooks } from '#main/testing/test-books.ts';
import { testCore } from '#main/testing/test-core.ts';
import { ARGE_WAGE_PATH } from '#shared/tesvik/personel/records.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';
import { DayGrid } from './day-grid.tsx';
import { issueBadge } from './matrix-tab.tsx';
import { emptyWageForm, type WageForm, wageRequestOf } from './wage-request.ts';

const request = (typed: Partial<WageForm>) => {
  // wageRequestOf writes its messages into this object, so a fresh one is needed per call and it
  // is returned beside the request. The defaults form a valid form; each test overrides only what
  // it is about.
  const errors = {};
  const form = { ...emptyWageForm(), personnelId: 'A', gross: '1.200,50', ...typed };
  return { errors, request: wageRequestOf('B', form, errors) };
};

// Both limits are inclusive, so 31 days and 1,000,000 people pass. "1.200,50" becomes 120050 minor
// units, blank overtime and an unanswered question become null, and "hayir" becomes false.
test('what was typed becomes the request, or every mistake its message', () => {
  expect(
    request({ days: '31', totalPersonnelCount: '1000000', premiumPaid: 'hayir', manufacturing: true }),
  ).toMatchObject({
    errors: {},
    request: {
      grossMinor: 1_200_50,
      overtimeMinor: null,
      days: 31,
      totalPersonnelCount: 1_000_000,
      premiumPaid: false,
      documentOnTime: null,
      manufacturing: true,
    },
  });
  // Four mistakes at once show that checking does not stop at the first: 32 is one day too many
  // and "1,234" has three decimals. toEqual also rules out messages on other fields.
  expect(request({ personnelId: '', gross: '', days: '32', overtime: '1,234' })).toEqual({
    errors: {
      personnelId: 'Personeli seçin.',
      gross: 'Tutarı yazın.',
      days: 'Gün sayısı 0 ile 31 arasında tam sayı olmalıdır.',
      overtime: expect.stringContaining('en fazla iki hane'),
    },
    request: null,
  });
});

test('a month shows each day’s time and marks overtime; only the worst issues are counted', () => {
  // 480 and 60 minutes are the 8 hours and 1 hour of overtime expected below.
  const day = { date: '2026-02-03', normal: 480, overtime: 60 };
  render(<DayGrid personRef="AR-1" month="2026-02" days={[{ ...day, categories: ['merkez_ici'] }]} />);
  expect(screen.getByTitle('03.02.2026: Merkez ya da bölge içi çalışma').textContent).toBe('8 s+1 s fazla');
  expect(screen.getByTitle('28.02.2026: kayıt yok').textContent).toBe('—');
  // One blocking issue between two warnings must give "1 engel": the warnings are not added to the
  // count. With neither issues nor days the badge says there is no record.
  const issue = (severity: 'engel' | 'uyari') => ({ severity, date: null, message: '' });
  const issues = [issue('uyari'), issue('engel'), issue('uyari')];
  expect(issueBadge({ issues, days: [] }).label).toBe('1 engel');
  expect(issueBadge({ issues: [], days: [] }).label).toBe('Kayıt yok');
});

afterEach(() => void vi.useRealTimers());

test('a wage incentive is worked out, explained and kept', async () => {
  // The window and the core get the same instant, so both work in December 2026.
  const now = '2026-12-10T09:00:00.000Z';
  // The window offers the month of the computer's own day.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(now), shouldAdvanceTime: true });
  // Only Date is faked and it keeps advancing, so the timers that the async queries wait on still
  // run.
  const core = await testCore({ now, seeded: true });
  const owner = await core.signedIn('sahip');
  const companyId = testBooks(core.database).company('ADA').id;
  const person = { companyId, personRef: 'AR-1', pathway: '4691' } as const;
  const { id: personnelId } = await owner.call('argeBordro.personelKaydet', person);
  // The status starts in January and has no end date, so it covers the month being calculated.
  await owner.call('argeBordro.durumKaydet', {
    companyId,
    personnelId,
    validFrom: '2026-01-01',
    role: 'yazilimci',
  });
  await owner.call('menu.update', { groupId: 'tesvik', enabled: true });
  // Calls from the page are dispatched to the core's own router, so the clicks below reach its
  // handlers.
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  // The address is set before rendering, so the app starts on the wage page.
  window.location.hash = ARGE_WAGE_PATH;
  render(<App />);
  const user = userEvent.setup();
  await user.click(await screen.findByRole('combobox', { name: 'Personel' }));
  await user.click(await screen.findByRole('option', { name: 'AR-1' }));
  await user.type(screen.getByLabelText(/^Aylık brüt ücret/), '100.000');
  await user.click(screen.getByRole('button', { name: 'Hesapla' }));
  // No time records were saved, so the first calculation asks for them; typing a covered wage by
  // hand is the other way to a result.
  await screen.findAllByText(/süre kayıtlarını ekleyin/);
  await user.type(screen.getByLabelText(/^Kapsanan ücret/), '80.000');
  await user.click(screen.getByRole('button', { name: 'Hesapla' }));
  await screen.findByText(/Terkin edilecek vergi = /);
  await user.click(screen.getByRole('button', { name: 'Hesabı kaydet' }));
  await screen.findByText('Hesap kaydedildi.');
  const { runs } = await owner.call('argeBordro.hesaplar', { companyId });
  // The array must match in length too, so exactly one run is stored: pressing "Hesapla" twice
  // kept nothing, saving did.
  expect(runs).toMatchObject([{ grossMinor: 100_000_00, coveredWageMinor: 80_000_00 }]);
});
