/*
 * Answers the requests with which a user reads and edits his own profile and picture, and looks up
 * the picture of another. Writes start from `ownRow`, so the row to change comes from the session
 * and not from the input. Each write goes through `saveWithHistory` with the id and version of the
 * row just read, followed by an audit entry. Choosing a picture is split in two: a prepare step
 * opens the dialog and shrinks the image, then the handler stores the result.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type UserProfile,
  usersAvatar,
  usersChooseAvatar,
  usersProfil,
  usersRemoveAvatar,
  usersUpdateProfil,
} from '#shared/contracts/users/users.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { DEFAULT_COUNTRY_CODE, normalizePhone } from '#shared/text/phone.ts';
import { saveWithHistory } from '../db/history/save.ts';
import { users } from '../db/schema/index.ts';
import { getAvatarPng, getUser, type UserRow } from '../db/stores/users/users.ts';
import { type HandlerContext, todayOf } from '../router/context.ts';
import type { Router } from '../router/router.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { AVATAR_EXTENSIONS, type PreparedAvatar, prepareAvatar, readAvatarSource } from './avatar.ts';
import { invalidateSession } from './service.ts';

export function registerProfilService(router: Router, deps: ServiceDeps): void {
  router.handle(usersProfil, (_input, ctx) => toProfile(ctx, ownRow(ctx)));
  router.handle(usersUpdateProfil, updateProfile);
  router.handle(usersAvatar, avatar);
  // The waiting for dialog, file and decoder happens in `prepare`; its result reaches
  // `storeAvatar` as the third argument, so that handler can stay synchronous.
  router.handle(usersChooseAvatar, storeAvatar, { prepare: () => chooseAvatar(deps) });
  router.handle(usersRemoveAvatar, removeAvatar);
}

function ownRow(ctx: HandlerContext): UserRow {
  const user = getUser(ctx.db, ctx.requireUser().id);
  // A session can name a user whose row is not found; that is reported as having no session.
  if (!user) throw new ZvError('OTURUM_YOK');
  return user;
}

/**
 * `previousLoginAt` stands after the spread, so the session's value replaces one from the row.
 */
const toProfile = (ctx: HandlerContext, user: UserRow): UserProfile => ({
  ...user,
  previousLoginAt: ctx.requireUser().previousLoginAt,
});

/** "+90 532 123 45 67"; a number of another country keeps only its plus and digits. */
export function formatProfilePhone(text: string): string {
  const digits = normalizePhone(text);
  // "905321234567" splits into 532, 123, 45 and 67; digits that aren't 90 plus exactly ten more
  // fall through to the plain form.
  const national = /^90(\d{3})(\d{3})(\d{2})(\d{2})$/.exec(digits);
  return national ? `+${DEFAULT_COUNTRY_CODE} ${national.slice(1).join(' ')}` : `+${digits}`;
}

function updateProfile(input: InputOf<typeof usersUpdateProfil>, ctx: HandlerContext): UserProfile {
  // `stored` keeps the values from before the save, which the audit entry needs below.
  const { id, version, ...stored } = ownRow(ctx);
  if (input.birthDate && input.birthDate > todayOf(ctx))
    throw fieldError('birthDate', 'Doğum tarihi bugünden sonra olamaz.');
  // A null or empty phone is passed on as it is, otherwise it would be formatted into a lone plus.
  const changed = { ...input, phone: input.phone && formatProfilePhone(input.phone) };
  const user = saveWithHistory(users, { id, version, ...changed }, ctx.repo, 'Profil güncellendi');
  const { displayName, title, email, phone, birthDate } = stored;
  ctx.audit({
    entityTable: 'users',
    entityId: id,
    before: { displayName, title, email, phone, birthDate },
    after: changed,
  });
  // Comes after the save, so that a session read anew finds the changed row.
  invalidateSession(ctx, ctx.requireUser(), id);
  return toProfile(ctx, user);
}

const pngDataUrl = (png: Uint8Array) => `data:image/png;base64,${Buffer.from(png).toString('base64')}`;

function avatar({ userId }: InputOf<typeof usersAvatar>, ctx: HandlerContext) {
  const png = getAvatarPng(ctx.db, userId ?? ctx.requireUser().id);
  return { dataUrl: png && pngDataUrl(png) };
}

async function chooseAvatar({ pickFile, yonetim }: ServiceDeps): Promise<PreparedAvatar | null> {
  const path = await pickFile({
    title: 'Profil resmi seçin',
    filters: [{ name: 'Resimler', extensions: AVATAR_EXTENSIONS }],
  });
  // A cancelled dialog gives null, which `storeAvatar` answers with null without saving anything.
  return path === null ? null : prepareAvatar(await readAvatarSource(path), yonetim.platform.decodeImage);
}

function storeAvatar(_input: unknown, ctx: HandlerContext, chosen: PreparedAvatar | null) {
  if (!chosen) return null;
  const { png, size } = chosen;
  savePicture(ctx, { avatarPng: Buffer.from(png), avatarUpdatedAt: ctx.now }, 'Profil resmi değişti');
  return { dataUrl: pngDataUrl(png), size, bytes: png.length };
}

function removeAvatar(_input: unknown, ctx: HandlerContext) {
  savePicture(ctx, { avatarPng: null, avatarUpdatedAt: null }, 'Profil resmi kaldırıldı');
  return { ok: true } as const;
}

function savePicture(
  ctx: HandlerContext,
  picture: Pick<typeof users.$inferSelect, 'avatarPng' | 'avatarUpdatedAt'>,
  reason: string,
): void {
  const { id, version } = ownRow(ctx);
  saveWithHistory(users, { id, version, ...picture }, ctx.repo, reason);
  // The audit entry notes the time of the change, or null on removal, and leaves the image bytes
  // out.
  ctx.audit({ entityTable: 'users', entityId: id, after: { avatarUpdatedAt: picture.avatarUpdatedAt } });
}
