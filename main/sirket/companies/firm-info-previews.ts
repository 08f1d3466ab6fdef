import { ZvError } from '#shared/errors/zv-error.ts';
import type { FirmFieldJudgement } from '#shared/sirket/companies/firm-info.ts';
import type { Router } from '../../router/router.ts';

/** What was read of a firm in an accounting program and may now be written on the company's card. */
export interface FirmInfoPreview {
  userId: string;
  companyId: string;
  /** The data source, and the table in it that was read. */
  sourceId: string;
  origin: string;
  /** As the user sees them beside the company's card. */
  fields: readonly FirmFieldJudgement[];
  /** The reason under which the history keeps the update. */
  reasonText: string;
  expiresAtMs: number;
}

const previewStore = new WeakMap<Router, Map<string, FirmInfoPreview>>();

/** Keeps a preview until it is applied or expires; those that expired before go. */
export function keepFirmInfoPreview(
  router: Router,
  previewId: string,
  preview: FirmInfoPreview,
  nowMs: number,
): void {
  const previews = previewStore.get(router) ?? new Map<string, FirmInfoPreview>();
  for (const [id, { expiresAtMs }] of previews) if (expiresAtMs <= nowMs) previews.delete(id);
  previewStore.set(router, previews.set(previewId, preview));
}

/** The preview that this user made for this company, as long as it is valid. */
export function findFirmInfoPreview(
  router: Router,
  previewId: string,
  userId: string,
  companyId: string,
  nowMs: number,
): FirmInfoPreview {
  const preview = previewStore.get(router)?.get(previewId);
  if (preview?.userId !== userId || preview.companyId !== companyId || preview.expiresAtMs <= nowMs)
    throw new ZvError(
      'DOGRULAMA',
      'Kaynaktan okunan firma bilgisinin süresi doldu. Bilgileri kaynaktan yeniden okuyun.',
    );
  return preview;
}

export const discardFirmInfoPreview = (router: Router, previewId: string): void =>
  void previewStore.get(router)?.delete(previewId);
