/*
 * Binds the requests about R&D staff to their handlers and provides the staff's research shares to
 * the payroll code. Most requests go straight to one function that reads or writes records. The
 * matrix and the wage incentive first pass through a prepare step, which calculates with pauses
 * that let other work on the event loop run, and the handler then receives the finished value.
 * Viewing an incentive and saving a run share that calculation and differ in what is done with its
 * outcome.
 */
import { setImmediate } from 'node:timers/promises';
import type { ResultOf } from '#shared/contracts/define.ts';
import {
  argeBordroDurumDegistir,
  argeBordroDurumKaydet,
  argeBordroGorevKaydet,
  argeBordroGunKaydet,
  argeBordroGunler,
  argeBordroKisi,
  argeBordroPersonel,
  argeBordroPersonelKaydet,
} from '#shared/contracts/tesvik/personel/records.ts';
import {
  argeBordroHesapKaydet,
  argeBordroHesaplar,
  argeBordroMatris,
  argeBordroUcretTesvik,
} from '#shared/contracts/tesvik/personel/views.ts';
import { withPauses } from '#shared/data/steps.ts';
import { researchShares } from '../../bordro/sgk/research-share.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { requirePerson } from './guards.ts';
import { buildUcretTesvik, type IncentiveInput, listRuns, type Outcome, saveRun } from './incentive.ts';
import { buildMatrix } from './month.ts';
import { saveAssignment, saveDay, savePerson, saveStatusPeriod } from './records.ts';
import { registerStaffReport } from './report.ts';
import { researchSharesOf } from './research-share.ts';
import { setStaffStatus } from './status.ts';
import { listDays, listPersonnel, personRecords } from './views.ts';

/**
 * The person is checked and the legal parameters are read before the first pause, so one
 * calculation works with one parameter set from start to end. This is not an async function: an
 * error from requirePerson is thrown at the call itself, not through the returned promise.
 */
const outcomeOf = (input: IncentiveInput, ctx: HandlerContext, activeOnly: boolean): Promise<Outcome> => {
  const person = requirePerson(ctx, input.companyId, input.personnelId, activeOnly);
  return withPauses(buildUcretTesvik(ctx.db, legalParameterSet(ctx.db).set, person, input), setImmediate);
};

export function registerArgeBordroService(router: Router): void {
  registerStaffReport();
  researchShares.provide({ of: researchSharesOf });
  router.handle(argeBordroPersonel, listPersonnel);
  router.handle(argeBordroKisi, personRecords);
  router.handle(argeBordroGunler, listDays);
  router.handle(argeBordroMatris, (_input, _ctx, matrix: ResultOf<typeof argeBordroMatris>) => matrix, {
    prepare: (input, ctx) =>
      withPauses(buildMatrix(ctx.db, legalParameterSet(ctx.db).set, input), setImmediate),
  });
  // Only the result of the outcome is returned to the caller; saving a run receives the outcome
  // whole.
  router.handle(argeBordroUcretTesvik, (_input, _ctx, { result }: Outcome) => result, {
    prepare: (input, ctx) => outcomeOf(input, ctx, false),
  });
  router.handle(argeBordroHesaplar, listRuns);
  router.handle(argeBordroPersonelKaydet, savePerson);
  router.handle(argeBordroDurumKaydet, saveStatusPeriod);
  router.handle(argeBordroGorevKaydet, saveAssignment);
  router.handle(argeBordroGunKaydet, saveDay);
  // A save calculates afresh instead of relying on figures from an earlier view, and unlike the
  // view it asks for an active person.
  router.handle(argeBordroHesapKaydet, saveRun, { prepare: (input, ctx) => outcomeOf(input, ctx, true) });
  router.handle(argeBordroDurumDegistir, setStaffStatus);
}
