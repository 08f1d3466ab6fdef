// Who may do what with a version. The screen shows these sentences; the operations refuse with them.
import type { LegalParameterStatus } from '../record-values.ts';

export interface ParameterViewer {
  id: string;
  canApprove: boolean;
}

interface Entered {
  status: LegalParameterStatus;
  enteredBy: string;
}

export const FOUR_EYES_MESSAGE =
  'Parametreyi giren kişi onaylayamaz (dört göz ilkesi); başka bir yetkili kullanıcı onaylamalıdır.';

export function approveBlockedReason({ status, enteredBy }: Entered, viewer: ParameterViewer): string | null {
  if (status !== 'dogrulanmali') return 'Yalnız doğrulanmalı durumdaki sürüm onaylanır.';
  if (!viewer.canApprove) return "Bu işlem için 'Yasal parametre onayı' yetkisi gerekir.";
  return enteredBy === viewer.id ? FOUR_EYES_MESSAGE : null;
}

/** Whoever entered a version may withdraw it until it is approved. */
export function passivateBlockedReason(
  { status, enteredBy }: Entered,
  viewer: ParameterViewer,
): string | null {
  if (status === 'pasif') return 'Parametre sürümü zaten pasif.';
  if (viewer.canApprove) return null;
  if (status === 'onayli') return "Onaylı sürümü pasife almak için 'Yasal parametre onayı' yetkisi gerekir.";
  return enteredBy === viewer.id
    ? null
    : "Doğrulanmalı sürümü yalnız giren kişi veya 'Yasal parametre onayı' yetkisi olan kullanıcı pasife alabilir.";
}
