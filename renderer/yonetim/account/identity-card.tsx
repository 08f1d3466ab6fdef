/*
 * Shows who is signed in, with the sign-in times and the buttons for the picture. It keeps no
 * state: the preview and the busy flag come from the parent, and clicks go back through the
 * callbacks. A preview acts in three places, as the source of the avatar, as a reason to allow
 * removal and as the line that tells the stored size.
 */
import { ImageIcon, Trash2Icon } from 'lucide-react';
import { Avatar } from '#kit/page/avatar.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { ROLE_LABELS } from '#shared/access/roles.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import type { UserProfile } from '#shared/contracts/users/users.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatFileSize } from '#shared/text/display.ts';

/**
 * The operation's result without its empty case, so that `null` in the props can only mean that
 * there is nothing to preview.
 */
export type PicturePreview = NonNullable<OperationOutput<'users.chooseAvatar'>>;

interface Props {
  profile: UserProfile;
  /** The picture that was stored just now. */
  preview: PicturePreview | null;
  /**
   * Turns both buttons off, so that choosing and removing don't overlap.
   */
  busy: boolean;
  onPick(): void;
  onRemove(): void;
}

/**
 * The reason why removal is off hangs on a `span` around the button, since a disabled button may
 * get no pointer events and then shows no title of its own.
 */
export function IdentityCard({ profile, preview, busy, onPick, onRemove }: Props) {
  const { id, displayName, username, role, avatarUpdatedAt } = profile;
  // A new picture counts at once, even while the profile still holds the old state. After a first
  // picture the preview is set and `avatarUpdatedAt` may still be null, which gives true; with
  // both null there is nothing to remove.
  const hasPicture = preview !== null || avatarUpdatedAt !== null;
  return (
    <section
      aria-label="Kimlik"
      data-profil="kimlik"
      className="flex flex-wrap items-start gap-5 rounded-lg border bg-surface p-5 shadow-raised"
    >
      <Avatar
        name={displayName}
        userId={id}
        avatarUpdatedAt={avatarUpdatedAt}
        src={preview?.dataUrl}
        size="xl"
        className="ring-2 ring-accent ring-offset-2 ring-offset-surface"
      />
      <div className="grid min-w-0 flex-1 basis-80 gap-2">
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
          <h2 className="min-w-0 break-words font-semibold text-lg">{displayName}</h2>
          <StatusBadge label={ROLE_LABELS[role]} tone="accent" description="Rolünüz" />
          <span className="font-mono text-muted">{username}</span>
        </div>
        <p className="text-muted text-sm tabular-nums">
          Son giriş: {formatDateTime(profile.lastLoginAt)} · Önceki giriş:{' '}
          {formatDateTime(profile.previousLoginAt)}
        </p>
        <div className="flex flex-wrap gap-2">
          <Button variant="outline" size="sm" data-profil="resim-sec" disabled={busy} onClick={onPick}>
            <ImageIcon />
            Resmi değiştir
          </Button>
          <span title={hasPicture ? undefined : 'Kaldırılacak bir profil resminiz yok.'}>
            <Button
              variant="ghost"
              size="sm"
              data-profil="resim-kaldir"
              disabled={busy || !hasPicture}
              onClick={onRemove}
            >
              <Trash2Icon />
              Resmi kaldır
            </Button>
          </span>
        </div>
        {preview && (
          <p role="status" className="text-sm text-success">
            Yeni resminiz kaydedildi: {preview.size} × {preview.size} piksel, {formatFileSize(preview.bytes)}.
          </p>
        )}
        <p className="text-muted text-xs">
          PNG, JPG veya WEBP biçiminde, en çok 10 MB resim seçin. Resim ortadan kare kırpılır, 256 × 256
          piksele küçültülür ve yalnız bu bilgisayardaki veri tabanında saklanır.
        </p>
      </div>
    </section>
  );
}
