import { analizEnflasyonEtkisi, analizKapanisKontrol } from '#shared/contracts/kapanis/analiz-kapanis.ts';
import type { Router } from '../../router/router.ts';
import { buildEnflasyonView } from '../enflasyon/view.ts';
import { buildKapanisView } from './view.ts';

export function registerKapanisHandlers(router: Router): void {
  router.handle(analizKapanisKontrol, (request, ctx) => buildKapanisView(ctx, request));
  router.handle(analizEnflasyonEtkisi, ({ runId }, ctx) => buildEnflasyonView(ctx, runId));
}
