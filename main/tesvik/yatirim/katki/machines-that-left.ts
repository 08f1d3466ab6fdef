// Machines that left an investment before it was complete while their spendings still earn a contribution.
import { minorToLira } from '#shared/money/minor.ts';
import { MACHINE_EVENT_LABELS } from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import type { CertificateLife } from '#shared/vergi/tesvik/certificate-life.ts';
import type { Db } from '../../../db/connection.ts';
import { listIstisnaKdvMachines, listIstisnaKdvRuns } from '../../../db/stores/tesvik/istisna/kdv.ts';
import { countMachinesByAmount } from '../../../db/stores/tesvik/yatirim/spendings.ts';

/** Tells by certificate which of them. A spending is a machine's where it holds its price and no machine that stayed does. */
export function machinesThatLeft(
  db: Db,
  lives: ReadonlyMap<string, CertificateLife>,
  companyIds: readonly string[],
  asOf: string,
): Map<string, string> {
  const filter = { companyIds, statuses: ['aktif'] } as const;
  // A machine names its run and the run names the certificate, so this map joins the two. Machines
  // whose run isn't in it drop out below.
  const certificateOf = new Map(
    listIstisnaKdvRuns(db, filter).map(({ id, certificateId }) => [id, certificateId]),
  );
  // Machines that stayed are kept as well, with left as null, because they are needed further down
  // to account for spendings of the same price.
  const machines = listIstisnaKdvMachines(db, filter).flatMap((machine) => {
    const certificateId = certificateOf.get(machine.runId);
    const life = certificateId ? lives.get(certificateId) : undefined;
    const { eventKind, eventDate, amountMinor } = machine;
    // Without a price no spending can be matched to the machine, so a null or zero amount leaves
    // it out, as does a certificate that isn't among the lives given.
    if (!certificateId || !life || !amountMinor) return [];
    // Who sells once the investment is complete keeps its contribution.
    const until = life.completed ? (life.completedOn ?? '') : asOf;
    // The event has to be no later than asOf and the completion. With a completion on 2026-06-30,
    // a sale on 2026-07-15 leaves the machine among those that stayed.
    const left =
      eventKind && eventDate && eventDate <= asOf && eventDate <= until
        ? `${formatDateTR(eventDate)} ${MACHINE_EVENT_LABELS[eventKind].toLocaleLowerCase('tr')}`
        : null;
    return [{ ...machine, certificateId, amountMinor, left }];
  });
  const gone = machines.filter(({ left }) => left);
  if (!gone.length) return new Map();
  const spendings = countMachinesByAmount(db, [...new Set(gone.map(({ certificateId }) => certificateId))]);
  const counted = gone.filter(({ certificateId, amountMinor }) => {
    // Only machines of the same certificate and exactly the same price can account for its
    // spendings. One spending and two like machines, one of them sold, gives 1 > 1, so nothing is
    // told; with the sold one alone, 1 > 0 tells it.
    const stayed = machines.filter(
      (one) => !one.left && one.certificateId === certificateId && one.amountMinor === amountMinor,
    );
    return spendings(certificateId, amountMinor) > stayed.length;
  });
  // A certificate with nothing to tell has no entry, and belgeKayitlari filters the resulting
  // undefined out of its doubts.
  return new Map(
    [...Map.groupBy(counted, ({ certificateId }) => certificateId)].map(([id, own]) => [
      id,
      `Yatırım tamamlanmadan çıkan makinelerin harcaması hâlâ katkı doğuruyor: ${own.map(({ description, left, amountMinor }) => `${description} (${left}, ${formatTRY(minorToLira(amountMinor))})`).join(', ')}. Harcamalarını arşive alın.`,
    ]),
  );
}
