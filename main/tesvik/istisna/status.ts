// One change of status for all exemption records. Nothing cascades: what an archived record means, its readers say.
import type { IstisnaTarget } from '#shared/tesvik/istisna/catalogue.ts';
import { istisnaDamgaItems, istisnaKdvMachines, istisnaKdvRuns } from '../../db/schema/index.ts';
import type { HandlerContext } from '../../router/context.ts';
import { GUMRUK_TARGETS } from './gumruk/targets.ts';
import { openMachineRun } from './kdv/machines.ts';
import { type SetStatus, type StatusRequest, target } from './targets.ts';

const TARGETS: Readonly<Record<IstisnaTarget, SetStatus>> = {
  kdv: target({ table: istisnaKdvRuns }),
  makine: target({ table: istisnaKdvMachines, onRestore: openMachineRun }),
  damga: target({ table: istisnaDamgaItems }),
  ...GUMRUK_TARGETS,
};

export function setExemptionStatus(change: StatusRequest, ctx: HandlerContext) {
  TARGETS[change.target](ctx, change);
  return { id: change.id, version: change.version + 1 };
}
