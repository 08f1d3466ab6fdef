/*
 * Runs the alert scan over two kinds of certificate on a fixed day and follows the alerts through
 * creation, update and closing. The scan is repeated on the same database after each change, and
 * its counters show that only the alert concerned has moved.
 */
import { expect, test } from 'vitest';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { diibCertificates, incentiveCertificates } from '../../db/schema/index.ts';
import { listAlerts } from '../../db/stores/bildirim/alerts.ts';
import { testBooks } from '../../testing/test-books.ts';
import { scanTesvikAlerts } from './alerts.ts';

const TODAY = '2026-06-01';

// Covers both edges of the ninety-day window and the three states of an export commitment: partly
// met, met and not entered.
test('an end within ninety days is told until the record is closed; a fulfilled commitment is never critical', () => {
  const { db, repo, company } = testBooks();
  const companyId = company('ADA').id;
  const certificate = (certificateNo: string, endDate: string) =>
    saveWithHistory(
      incentiveCertificates,
      {
        companyId,
        certificateNo,
        endDate,
        investmentMinor: 1_000_000_00,
        contributionRate: '0.3',
        discountRate: '0.6',
        regime: '9903',
      },
      repo,
    );
  // The permits end on TODAY and differ only in their amounts, so any difference in severity comes
  // from the commitment.
  const permit = (certificateNo: string, exportActualMinor: number, exportCommitmentMinor = 500_00) =>
    saveWithHistory(
      diibCertificates,
      {
        companyId,
        certificateNo,
        currency: 'EUR',
        endDate: TODAY,
        status: 'acik',
        exportCommitmentMinor,
        exportActualMinor,
      },
      repo,
    );
  // Counted from 2026-06-01, B1 ended one day ago, B2 ends in exactly 90 days and is told, B3 in
  // 91 and is not. With the three permits that makes five alerts.
  const passed = certificate('B1', '2026-05-31');
  certificate('B2', '2026-08-30');
  certificate('B3', '2026-08-31');
  permit('D1', 120_00);
  permit('D2', 500_00);
  permit('D3', 0, 0);
  const scan = () => scanTesvikAlerts(systemContext(db, `${TODAY}T00:00:00.000Z`), TODAY);
  const none = { created: 0, updated: 0, closed: 0, unchanged: 0 };
  expect(scan()).toEqual({ ...none, created: 5 });
  // The expected texts can be checked by hand: B2's entitlement is 1.000.000 times 0.3, that is
  // 300.000, and D1 still owes 500 minus 120, that is 380 euros. D2 has met its commitment and
  // stays a warning, while D3's commitment of 0 is read as not entered and is critical.
  const told = listAlerts(db).map(({ title, body, severity }) => [title, severity, body]);
  expect(told).toEqual(
    expect.arrayContaining([
      ['B1: teşvik belgesi süresi 1 gün önce bitti', 'kritik', expect.stringContaining('ivedilikle')],
      [
        'B2: teşvik belgesi süresi 90 gün sonra bitiyor',
        'uyari',
        expect.stringContaining('planlanan tutara göre hak 300.000'),
      ],
      ['D1: DİİB süresi bugün bitiyor', 'kritik', expect.stringContaining('taahhüdü 380,00 €')],
      ['D2: DİİB süresi bugün bitiyor', 'uyari', expect.stringContaining('belgeyi "Kapatıldı" yapın')],
      ['D3: DİİB süresi bugün bitiyor', 'kritik', expect.stringContaining('taahhüdü girilmemiş')],
    ]),
  );

  const { id } = passed;
  // A used contribution of 7,00 changes what B1's alert says, so it is updated in place rather
  // than created again. The version given is the one the record has before the save, hence 1 here
  // and 2 next.
  saveWithHistory(incentiveCertificates, { id, version: 1, usedContributionMinor: 7_00 }, repo);
  expect(scan()).toEqual({ ...none, updated: 1, unchanged: 4 });
  // Completing the certificate closes its alert even though the end date is still in the past; the
  // other four stay untouched.
  saveWithHistory(incentiveCertificates, { id, version: 2, status: 'tamamlandi' }, repo);
  expect(scan()).toEqual({ ...none, closed: 1, unchanged: 4 });
});
