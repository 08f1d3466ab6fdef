// Whether a machine still says what the outlay says of which it was made.
import { fromMinor } from '#shared/money/minor.ts';
import type { DroppedMachine, Machine } from '#shared/tesvik/yatirim/yasam/machines.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../../db/connection.ts';
import { listHistoryOfTable } from '../../../db/stores/history.ts';
import type { IncentiveMachineRow } from '../../../db/stores/tesvik/yatirim/lifecycle.ts';
import { findIncentiveSpendings } from '../../../db/stores/tesvik/yatirim/spendings.ts';
import { storedTagsOf } from '../evaluation.ts';

/**
 * Gives null for a payload that is not an object or has no amountMinor, so an odd entry of the
 * history cannot break the comparison.
 */
const amountIn = (payloadJson: string): unknown => {
  const payload = parseJson(payloadJson);
  return typeof payload === 'object' && payload !== null && 'amountMinor' in payload
    ? payload.amountMinor
    : null;
};

/** An amount that the outlay never had was typed on purpose, and stays. */
export function changedOutlays(
  db: Db,
  machines: readonly IncentiveMachineRow[],
): (machineId: string) => NonNullable<Machine['outlay']> | null {
  // Cancelled machines are left out here; droppedMachines deals with those.
  const linked = machines.flatMap(({ spendingId, status, ...machine }) =>
    spendingId && status === 'aktif' ? { ...machine, spendingId } : [],
  );
  const outlays = new Map(
    findIncentiveSpendings(
      db,
      linked.map(({ spendingId }) => spendingId),
    ).map((outlay) => [outlay.id, outlay]),
  );
  // An outlay may match the amount in the machine's own currency or the one in lira; either is
  // enough to agree.
  const amountsOf = ({ amountMinor, amountTryMinor }: (typeof linked)[number]) => [
    amountMinor,
    amountTryMinor,
  ];
  // An outlay that is no longer active never agrees, whatever its amount. A machine whose outlay
  // is not found is passed over.
  const differing = linked.flatMap((machine) => {
    const outlay = outlays.get(machine.spendingId);
    const agrees = outlay?.status === 'aktif' && amountsOf(machine).includes(outlay.amountMinor);
    return outlay && !agrees ? { machine, outlay } : [];
  });
  // The history is read only when some machine differs, and then only for the outlays concerned.
  const versions = Map.groupBy(
    differing.length
      ? listHistoryOfTable(
          db,
          'incentive_spendings',
          differing.map(({ outlay }) => outlay.id),
        )
      : [],
    ({ recordId }) => recordId,
  );
  const changed = new Map(
    differing.flatMap(({ machine, outlay }) => {
      const had = (versions.get(outlay.id) ?? []).map(({ payloadJson }) => amountIn(payloadJson));
      // A machine at 5,000,000.00 whose outlay went from that to 500,000.00 is reported; one typed
      // as 70,000.00, which the history lacks, is not. Null amounts are skipped, or an empty lira
      // amount would match a payload without an amount.
      if (!amountsOf(machine).some((minor) => minor !== null && had.includes(minor))) return [];
      const { status, amountMinor, currency } = outlay;
      const now = status === 'aktif' ? { amount: fromMinor(amountMinor), currency } : ('arsivde' as const);
      return [[machine.id, now] as const];
    }),
  );
  return (machineId) => changed.get(machineId) ?? null;
}

/** Of each certificate the machines that were taken off its list while their outlays still count. */
export function droppedMachines(
  db: Db,
  machines: readonly IncentiveMachineRow[],
): Map<string, (DroppedMachine & { certificateId: string })[]> {
  // One active machine is enough to keep its outlay listed, even if others that named it were
  // cancelled.
  const listed = new Set(
    machines.flatMap(({ status, spendingId }) => (status === 'aktif' ? spendingId : [])),
  );
  // Keyed by outlay, so of several cancelled machines with the same outlay the last in the list
  // stands for it.
  const dropped = new Map(
    machines.flatMap((machine) =>
      machine.spendingId && !listed.has(machine.spendingId) ? [[machine.spendingId, machine]] : [],
    ),
  );
  // An outlay counts only while it is active and has at least one tag; taking its machine off the
  // list changes neither.
  const counted = findIncentiveSpendings(db, [...dropped.keys()]).flatMap((outlay) => {
    const machine = dropped.get(outlay.id);
    return machine && outlay.status === 'aktif' && storedTagsOf(outlay).length
      ? {
          certificateId: machine.certificateId,
          description: machine.description,
          outlay: { amount: fromMinor(outlay.amountMinor), currency: outlay.currency },
          freeOfVat: storedTagsOf(outlay).includes('kdv'),
        }
      : [];
  });
  // A certificate without such machines has no entry in the map, not an empty list.
  return Map.groupBy(counted, ({ certificateId }) => certificateId);
}
