// One change of status for all exemption records. Nothing cascades: what an archived record means, its readers say.
import type { InputOf } from '#shared/contracts/define.ts';
import type { istisnaDurumDegistir } from '#shared/contracts/tesvik/istisna.ts';
import type { IstisnaTarget } from '#shared/tesvik/istisna/catalogue.ts';
import { istisnaKdvMachines, istisnaKdvRuns } from '../../db/schema/index.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { type CompanyRecordTable, setArchiveStatus } from '../../router/records.ts';
import { openMachineRun } from './kdv/machines.ts';

/** A kind of record; its checks refuse what its other records forbid. */
interface StatusTarget<T extends CompanyRecordTable> {
  table: T;
  onArchive?(ctx: HandlerContext, record: T['$inferSelect']): void;
  /** Repeats the checks of saving. */
  onRestore?(ctx: HandlerContext, record: T['$inferSelect']): void;
}

type Change = InputOf<typeof istisnaDurumDegistir>;
type SetStatus = (ctx: HandlerContext, change: Change) => void;

const target =
  <T extends CompanyRecordTable>({ table, onArchive, onRestore }: StatusTarget<T>): SetStatus =>
  (ctx, change) => {
    const record = requireOwned(ctx, table, change, 'Kayıt');
    setArchiveStatus(ctx, table, record, change, () => {
      if (change.status === 'arsiv') return onArchive?.(ctx, record);
      requireActiveCompany(ctx, change.companyId);
      onRestore?.(ctx, record);
    });
  };

const TARGETS: Readonly<Record<IstisnaTarget, SetStatus>> = {
  kdv: target({ table: istisnaKdvRuns }),
  makine: target({ table: istisnaKdvMachines, onRestore: openMachineRun }),
};

export function setExemptionStatus(change: Change, ctx: HandlerContext) {
  TARGETS[change.target](ctx, change);
  return { id: change.id, version: change.version + 1 };
}
