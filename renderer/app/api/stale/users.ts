/*
 * Plain data: under each key, the operation names listed for it.
 */
import type { StaleRules } from './rules.ts';

export const users: StaleRules = {
  ikifaktor: ['bildirim.list', 'users.list'],
  users: ['auth.status'],
};
