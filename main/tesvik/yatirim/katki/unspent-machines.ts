// Machines that stand on a certificate's list with their invoices and among no spendings: they earn no contribution.
import { minorToLira } from '#shared/money/minor.ts';
import { formatTRY } from '#shared/text/display.ts';
import { type CertificateLife, spendingEnd } from '#shared/vergi/tesvik/certificate-life.ts';
import type { Db } from '../../../db/connection.ts';
import {
  type IncentiveMachineRow,
  listIncentiveMachines,
} from '../../../db/stores/tesvik/yatirim/lifecycle.ts';
import { sumSpendingsBeside } from '../../../db/stores/tesvik/yatirim/spendings.ts';

const liraOf = ({ currency, amountMinor, amountTryMinor }: IncentiveMachineRow) =>
  (currency === 'TRY' ? amountMinor : amountTryMinor) ?? 0;

const countsOn = (asOf: string, life: CertificateLife | undefined, day: string | null) =>
  day !== null &&
  day <= asOf &&
  day >= (life?.appliedOn ?? '') &&
  day <= (life ? (spendingEnd(life)?.day ?? asOf) : asOf);

/**
 * Tells by certificate what is missing. A spending may hold a whole year's machines and name none, so only what all such
 * spendings can't hold is missing: a whole machine at least, and more than VAT or another day's rate can make of them.
 */
export function unspentMachines(
  db: Db,
  lives: ReadonlyMap<string, CertificateLife>,
  asOf: string,
): Map<string, string> {
  const machines = listIncentiveMachines(db, { certificateIds: [...lives.keys()], statuses: ['aktif'] });
  const open = machines.filter(
    (machine) =>
      !machine.spendingId &&
      liraOf(machine) > 0 &&
      countsOn(asOf, lives.get(machine.certificateId), machine.invoiceDate),
  );
  if (!open.length) return new Map();
  const byCertificate = Map.groupBy(open, ({ certificateId }) => certificateId);
  const named = machines.flatMap(({ spendingId }) => spendingId ?? []);
  const spent = sumSpendingsBeside(db, [...byCertificate.keys()], named);
  return new Map(
    [...byCertificate].flatMap(([id, own]) => {
      const prices = own.map(liraOf);
      const written = spent.get(id) ?? 0;
      const gap = prices.reduce((sum, price) => sum + price, 0) - written;
      return gap >= Math.min(...prices) && gap > written / 4
        ? [
            [
              id,
              `Makine listesindeki faturalı makinelerin ${formatTRY(minorToLira(gap))} tutarı harcamalarda yok, katkısı da hesapta yok. Yatırım Yaşam Döngüsü ekranında makinenin satır menüsünden “Harcamalara ekle”yi seçin.`,
            ],
          ]
        : [];
    }),
  );
}
