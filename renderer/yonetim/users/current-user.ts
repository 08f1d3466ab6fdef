import { isConflict } from '#kit/messages/conflict.ts';
import { call } from '#renderer/app/api/call.ts';
import type { UserSummary } from '#shared/contracts/users/users.ts';
import { ZvError } from '#shared/errors/zv-error.ts';

/** A version conflict brings along the user's own record. His rights and companies stand beside it and are asked for. */
export const withCurrentUser =
  (userId: string, read: (user: UserSummary) => object = (user) => user) =>
  async (error: unknown): Promise<never> => {
    if (!isConflict(error)) throw error;
    const current = (await call('users.list', {})).find(({ id }) => id === userId);
    throw new ZvError(error.code, error.message, { current: current && read(current) });
  };
