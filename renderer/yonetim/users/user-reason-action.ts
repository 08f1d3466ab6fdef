/*
 * Provides two row actions that ask for a reason before they run: ending a user's sessions and
 * switching him between active and closed. Each hook joins an API mutation to useReasonAction,
 * which takes the texts as functions of the chosen user and calls run with that user and the
 * reason. After either one succeeds the user list is fetched again.
 */
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import type { UserSummary } from '#shared/contracts/users/users.ts';

const STALE = { invalidate: ['users.list'] } as const;

type EndedSessions = OperationOutput<'users.revokeSessions'>;

/**
 * Both parts are always told, also when nothing was found: no open session and one remembered
 * device give 'Kullanıcının açık oturumu yoktu. 1 hatırlanan cihaz kaydı iptal edildi.'
 */
function sessionsEnded({ revoked, rememberedRevoked }: EndedSessions): string {
  const session = revoked ? 'Açık oturum kapatıldı.' : 'Kullanıcının açık oturumu yoktu.';
  const devices = rememberedRevoked
    ? `${rememberedRevoked} hatırlanan cihaz kaydı iptal edildi.`
    : 'Hatırlanan cihazı yoktu.';
  return `${session} ${devices}`;
}

/** Ends a user's sessions, with a reason. */
export function useEndSessions() {
  const revoke = useApiMutation('users.revokeSessions', STALE);
  return useReasonAction<UserSummary, EndedSessions>({
    title: ({ displayName }) => `${displayName}: oturumlar sonlandırılsın mı?`,
    description: () =>
      'Kullanıcının açık oturumu hemen kapanır ve onu hatırlayan bilgisayarlar yeniden parola ister.',
    confirmLabel: 'Oturumları sonlandır',
    destructive: true,
    // The message depends on the answer, not on the row, which may have been out of date when the
    // action was chosen.
    success: (_user, ended) => sessionsEnded(ended),
    // Names no version, unlike the status change below, so an edit made to the record meanwhile is
    // not checked for.
    run: ({ id }, reason) => revoke.mutateAsync({ id, reason }),
  });
}

/** Closes an active user or opens a closed one, with a reason. */
export function useStatusChange() {
  const setStatus = useApiMutation('users.setStatus', STALE);
  // The one place that decides the direction. Title, text, button, colour and request all ask it,
  // so the dialog can't announce one thing and send another. Every status other than 'aktif' leads
  // to opening.
  const closes = ({ status }: UserSummary) => status === 'aktif';
  return useReasonAction<UserSummary>({
    title: (user) => `${user.displayName} ${closes(user) ? 'kapatılsın mı' : 'etkinleştirilsin mi'}?`,
    description: (user) =>
      closes(user)
        ? 'Kapalı kullanıcı giriş yapamaz; kayıtları korunur ve istediğinizde yeniden etkinleştirirsiniz.'
        : 'Kullanıcı önceki parolası ve yetkileriyle yeniden giriş yapabilir.',
    confirmLabel: (user) => (closes(user) ? 'Kullanıcıyı kapat' : 'Kullanıcıyı etkinleştir'),
    destructive: closes,
    success: 'Kullanıcı durumu güncellendi.',
    // Sends the target status, not a toggle, together with the version of the row: from 'aktif' it
    // asks for 'kapali'.
    run: (user, reason) =>
      setStatus.mutateAsync({
        id: user.id,
        version: user.version,
        status: closes(user) ? 'kapali' : 'aktif',
        reason,
      }),
  });
}
