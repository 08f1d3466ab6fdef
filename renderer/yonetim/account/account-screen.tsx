/*
 * Loads the signed-in user's profile and hands it to the identity card, the form and the security
 * shortcuts. The picture operations live here, because the card only reports clicks, and the
 * preview of a new picture is kept beside them.
 */
import { useState } from 'react';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { CardColumns } from '../settings/card-columns.tsx';
import { IdentityCard, type PicturePreview } from './identity-card.tsx';
import { ProfileForm } from './profile-form.tsx';
import { SecurityShortcuts } from './security-shortcuts.tsx';

/** The signed-in user's own account: picture, data and the shortcuts to what protects it. */
export function AccountScreen() {
  const { data: profile, error, refetch } = useApiQuery('users.profil', {});
  const [preview, setPreview] = useState<PicturePreview | null>(null);
  const invalidate = ['users.profil', 'users.avatar', 'users.list'] as const;
  const choose = useApiMutation('users.chooseAvatar', {
    invalidate,
    // An empty result stores nothing, so a preview that is already on show stays.
    onSuccess: (picture) => picture && setPreview(picture),
    onError: notifyError,
  });
  const remove = useApiMutation('users.removeAvatar', {
    invalidate,
    onSuccess() {
      // Without this the card would go on showing the removed picture, since it counts a preview
      // as a picture.
      setPreview(null);
      notifySuccess('Profil resminiz kaldırıldı.');
    },
    onError: notifyError,
  });
  // Comes before the skeleton: when the first load fails there is no profile either, and the
  // skeleton would hide the error.
  if (error) return <QueryErrorNotice error={error} what="Profiliniz" onRetry={refetch} />;
  if (!profile) return <Skeleton className="h-96" />;
  return (
    <CardColumns>
      <IdentityCard
        profile={profile}
        preview={preview}
        busy={choose.isPending || remove.isPending}
        onPick={() => choose.mutate({})}
        onRemove={() => remove.mutate({})}
      />
      <ProfileForm profile={profile} />
      <SecurityShortcuts profile={profile} />
    </CardColumns>
  );
}
