import type { ModuleId } from './modules.ts';
import type { Permission } from './permissions.ts';
import type { Role } from './roles.ts';

/** The signed-in user, as the main process and the window know him. */
export interface SessionUser {
  id: string;
  username: string;
  displayName: string;
  role: Role;
  permissions: Permission[];
  allCompanies: boolean;
  companyIds: string[];
  modules: ModuleId[];
  mustChangePassword: boolean;
  /** The sign-in before the one that opened this session. */
  previousLoginAt: string | null;
}
