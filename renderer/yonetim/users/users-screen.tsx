/*
 * Shows the users in a table, with the actions for each row, and below it the default permissions
 * of the roles. Choosing an action puts the row's user into one of the opened states or asks for a
 * reason; the matching drawer or dialog is then drawn at the end of the page with that user. Two
 * checks decide what is possible: the right to manage users at all, and manageReason for the
 * single user. A reason is a text to show, and null means allowed.
 */
import { PlusIcon } from 'lucide-react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { useOpened } from '#kit/record/opened.ts';
import { useAuth } from '#kit/session/auth.ts';
import { usePermission } from '#kit/session/permission.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { openAccountRecovery } from '#renderer/giris/recovery-signals.ts';
import type { UserSummary } from '#shared/contracts/users/users.ts';
import { KurtarmaKullaniciDrawer } from '../recovery/user-recovery-drawer.tsx';
import { manageReason } from './manage-reason.ts';
import { PasswordResetDialog } from './password-reset-dialog.tsx';
import { PermissionsDrawer } from './permissions-drawer.tsx';
import { RoleMatrix } from './role-matrix.tsx';
import { USER_COLUMNS } from './user-columns.tsx';
import { UserForm } from './user-form.tsx';
import { useEndSessions, useStatusChange } from './user-reason-action.ts';

const OWN_SESSION =
  'Kendi oturumunuz için Çıkış komutunu, bu bilgisayarın hatırlaması için Bu cihazı unut komutunu kullanın.';

export function UsersPage() {
  const { user: actor } = useAuth();
  const pageReason = usePermission().reasonFor('manageUsers', 'yonetim');
  // Without the right the list is not requested at all; the page shows the reason in the table's
  // place, and the role matrix stays visible.
  const users = useApiQuery('users.list', {}, { enabled: pageReason === null });
  // Here null is a value of its own: show(null) opens the form for a new user, while the other
  // three need a row.
  const form = useOpened<UserSummary | null>();
  const permissions = useOpened<UserSummary>();
  const password = useOpened<UserSummary>();
  const recovery = useOpened<UserSummary>();
  const endSessions = useEndSessions();
  const statusChange = useStatusChange();

  // One's own row is answered first, whatever its sessions. For others one of the two is enough:
  // not online but with a remembered device gives null, so the action is open.
  const sessionReason = ({ id, online, rememberedDevices }: UserSummary) => {
    if (id === actor?.id) return OWN_SESSION;
    return online || rememberedDevices ? null : 'Kullanıcının açık oturumu ve hatırlanan cihazı yok.';
  };
  // On one's own active row with no guard, editing, rights and recovery stay open, while resetting
  // the password, ending sessions and closing each give their reason.
  const actionsOf = (user: UserSummary): RowAction<UserSummary>[] => {
    // The general reason comes before the one about this user, and ?? below lets either of them
    // outrank the reason of a single action. A text therefore always locks the item, and only null
    // lets the next check speak.
    const guard = pageReason ?? manageReason(actor, user);
    // Turns the last item into closing or opening; only closing is marked as destructive and
    // barred for oneself.
    const active = user.status === 'aktif';
    const own = user.id === actor?.id;
    return [
      { label: 'Düzenle', disabledReason: guard, onSelect: form.show },
      { label: 'Yetkiler ve modüller', disabledReason: guard, onSelect: permissions.show },
      {
        label: 'Parola sıfırla',
        disabledReason: guard ?? (own ? 'Kendi parolanızı Ayarlar ve Hesabım ekranından değiştirin.' : null),
        onSelect: password.show,
      },
      {
        label: 'Parola kurtarma',
        disabledReason: guard,
        // The own account is proven by its password, which the dialog of the account asks for.
        onSelect: own ? openAccountRecovery : recovery.show,
      },
      {
        label: 'Oturumları sonlandır',
        disabledReason: guard ?? sessionReason(user),
        onSelect: endSessions.ask,
      },
      {
        label: active ? 'Kullanıcıyı kapat' : 'Kullanıcıyı etkinleştir',
        destructive: active,
        separatorBefore: true,
        disabledReason: guard ?? (active && own ? 'Kendi kullanıcınızı kapatamazsınız.' : null),
        onSelect: statusChange.ask,
      },
    ];
  };
  // Opening a row leads to the same form as 'Düzenle', so it asks manageReason again; pageReason
  // needs no second look there, as the table is drawn only when it is null. The drawers and
  // dialogs stand outside the table and are shared by all its rows.
  return (
    <div className="grid gap-6">
      <PageHeader
        title="Kullanıcılar ve Yetkiler"
        description="Kimin programa gireceğini, hangi şirketleri göreceğini ve neleri yapabileceğini belirleyin."
        actions={
          <ActionButton permission="manageUsers" module="yonetim" onClick={() => form.show(null)}>
            <PlusIcon />
            Kullanıcı ekle
          </ActionButton>
        }
      />
      {pageReason ? (
        <EmptyState title="Kullanıcıları yönetme yetkiniz yok" description={pageReason} />
      ) : (
        <DataTable
          caption="Kullanıcılar"
          storageKey="yonetim.kullanicilar"
          data={users.data}
          columns={USER_COLUMNS}
          getRowId={({ id }) => id}
          loading={users.isPending}
          error={users.error}
          onRetry={users.refetch}
          rowActions={actionsOf}
          onRowOpen={(user) => manageReason(actor, user) === null && form.show(user)}
        />
      )}
      <RoleMatrix />
      {form.draw((user, frame) => (
        <UserForm user={user} {...frame} />
      ))}
      {permissions.draw((user, frame) => (
        <PermissionsDrawer user={user} {...frame} />
      ))}
      {password.draw((user, frame) => (
        <PasswordResetDialog user={user} {...frame} />
      ))}
      {recovery.draw((user, frame) => (
        <KurtarmaKullaniciDrawer user={user} {...frame} />
      ))}
      {endSessions.dialog}
      {statusChange.dialog}
    </div>
  );
}
