import { MODULE_LABELS, type ModuleId } from './modules.ts';
import type { SessionUser } from './session-user.ts';

export interface SectionAccess {
  allowed: boolean;
  reason: string | null;
}

/** Whether a part of a screen that gathers several modules may be read for the user. */
export const sectionAccess = (
  user: Pick<SessionUser, 'modules'> | null,
  moduleId: ModuleId,
): SectionAccess =>
  user?.modules.includes(moduleId)
    ? { allowed: true, reason: null }
    : { allowed: false, reason: `${MODULE_LABELS[moduleId]} modülü kullanıcınız için açık değil.` };
