/*
 * Connects the research, ruling and note calls to the functions that answer them, and registers
 * the research reports. The two heavy calls, a new research and the ruling list, do their work in
 * prepare, in steps with setImmediate between them so that other work gets its turn. What prepare
 * returns reaches the handler as its third argument.
 */
import { setImmediate } from 'node:timers/promises';
import {
  mevzuatArastirmaGetir,
  mevzuatArastirmaListe,
  mevzuatArastirmaYap,
  mevzuatNotKaydet,
  mevzuatOzelgeGetir,
  mevzuatOzelgeListe,
  type OzelgeListesi,
} from '#shared/contracts/mevzuat/arastirma.ts';
import { withPauses } from '#shared/data/steps.ts';
import type { Router } from '../../router/router.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { arastirmaDetayi, arastirmaListesi } from './detail.ts';
import { notKaydet } from './notes.ts';
import { registerArastirmaReports } from './reports.ts';
import { arastirmaHazirla, arastirmayiYaz, type HazirArastirma } from './research.ts';
import { ozelgeDetayi, ozelgeListesi } from './rulings.ts';

export function registerArastirmaHandlers(router: Router, runtime: MevzuatRuntime): void {
  const { appVersion } = runtime.deps.app;
  // The search is finished before the handler runs, which is left with writing the result.
  router.handle(mevzuatArastirmaYap, (_input, ctx, found: HazirArastirma) => arastirmayiYaz(found, ctx), {
    prepare: (input, { db }) => withPauses(arastirmaHazirla(db, input, appVersion), setImmediate),
  });
  router.handle(mevzuatArastirmaListe, (_input, { db }) => arastirmaListesi(db));
  router.handle(mevzuatArastirmaGetir, ({ arastirmaId }, { db }) =>
    arastirmaDetayi(db, arastirmaId, runtime),
  );
  // Nothing is written here, so the handler passes the prepared list on.
  router.handle(mevzuatOzelgeListe, (_input, _ctx, list: OzelgeListesi) => list, {
    prepare: (input, { db }) => withPauses(ozelgeListesi(db, input, runtime), setImmediate),
  });
  router.handle(mevzuatOzelgeGetir, ({ belgeId }, { db }) => ozelgeDetayi(db, belgeId, runtime));
  router.handle(mevzuatNotKaydet, notKaydet);
  registerArastirmaReports();
}
