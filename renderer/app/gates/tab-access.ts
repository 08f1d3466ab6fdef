import { MODULE_LABELS } from '#shared/access/modules.ts';
import type { SessionUser } from '#shared/access/session-user.ts';

/** Whether a tab of the settings screen may be shown, and why not. */
export interface TabAccess {
  acik: boolean;
  neden: string | null;
}

const ACIK: TabAccess = { acik: true, neden: null };

const closed = (reason: string): TabAccess => ({
  acik: false,
  neden: `Mevzuat deposu sekmesi için yetkiniz yok: ${reason}`,
});

/** Only the legislation store has a rule of its own: its operations belong to the compliance module. */
export function sekmeErisimi(tab: string, user: SessionUser | null): TabAccess {
  if (tab !== 'mevzuat' || !user) return ACIK;
  if (!user.modules.includes('uyum')) return closed(`${MODULE_LABELS.uyum} modülü bu kullanıcıya kapalı.`);
  if (user.role !== 'sahip' && !user.permissions.includes('read'))
    return closed("'Görüntüleme' yetkisi gerekir.");
  return ACIK;
}
