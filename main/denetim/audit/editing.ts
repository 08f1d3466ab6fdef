/*
 * Gives the audit handlers a lookup of user names and the two checks that an update needs.
 */
import { ZvError } from '#shared/errors/zv-error.ts';
import { UNKNOWN_USER_LABEL } from '#shared/parametre/ledger/authors.ts';
import type { Db } from '../../db/connection.ts';
import { userNames } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';

export type NameOf = (userId: string | null) => string | null;

/**
 * Loads the names once for many lookups. Null stays null, meaning nobody, while an id without a
 * name gets the label for unknown users.
 */
export function namesOf(db: Db): NameOf {
  const names = userNames(db);
  return (id) => id && (names.get(id) ?? UNKNOWN_USER_LABEL);
}

/** One operation creates and corrects; correcting takes a right of its own. */
export function requireEdit(ctx: HandlerContext, what: string): void {
  if (!ctx.hasPermission('edit'))
    throw new ZvError('YETKI_YOK', `${what} güncellemek için düzenleme yetkisi gerekir.`, {
      permission: 'edit',
    });
}

/**
 * Null is what a creation may send; an update stops here without a version to compare.
 */
export function requireVersion(version: number | null): number {
  if (version === null) throw new ZvError('DOGRULAMA', 'Güncelleme için kaydın sürüm bilgisi gereklidir.');
  return version;
}
