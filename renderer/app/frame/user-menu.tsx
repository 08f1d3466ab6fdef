import { useNavigate } from '@tanstack/react-router';
import { LockIcon, LogOutIcon, MonitorOffIcon, UserRoundCogIcon } from 'lucide-react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Avatar, initialsOf } from '#kit/page/avatar.tsx';
import { Button } from '#kit/primitives/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#kit/primitives/dropdown-menu.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { ROLE_LABELS } from '#shared/access/roles.ts';
import { formatDate } from '#shared/text/dates.ts';
import { KurtarmaMenuOgesi } from '../../giris/recovery-menu-item.tsx';
import { useApiMutation } from '../api/hooks.ts';
import { findRoute } from '../routes/registry.ts';
import { useSignOut } from './sign-out.ts';

const SETTINGS = '/yonetim/ayarlar';

export function UserMenu() {
  const { user, remembered, refresh } = useAuth();
  const signOut = useSignOut();
  const navigate = useNavigate();
  const lock = useApiMutation('auth.lock', { onError: notifyError });
  const forget = useApiMutation('auth.forgetDevice', {
    onSuccess() {
      notifySuccess('Bu bilgisayar artık hatırlanmıyor; sonraki girişte parola istenecek.');
      void refresh();
    },
    onError: notifyError,
  });
  if (!user) return null;
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label={`Kullanıcı menüsü (${initialsOf(user.displayName)})`}
          title={user.displayName}
          className="rounded-full"
        >
          <Avatar decorative name={user.displayName} userId={user.id} className="size-7" />
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="w-64">
        <DropdownMenuLabel className="flex items-center gap-2.5 text-sm">
          <Avatar decorative name={user.displayName} userId={user.id} />
          <span className="grid min-w-0">
            <span className="truncate font-semibold text-ink">{user.displayName}</span>
            <span className="truncate font-normal">
              {user.username} · {ROLE_LABELS[user.role]}
            </span>
          </span>
        </DropdownMenuLabel>
        <DropdownMenuSeparator />
        {findRoute(SETTINGS) && (
          <DropdownMenuItem onSelect={() => void navigate({ to: SETTINGS, search: { sekme: 'hesabim' } })}>
            <UserRoundCogIcon />
            Profilim
          </DropdownMenuItem>
        )}
        <KurtarmaMenuOgesi />
        <DropdownMenuItem onSelect={() => lock.mutate({})}>
          <LockIcon />
          Oturumu kilitle
        </DropdownMenuItem>
        {remembered && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuLabel>
              Hatırlanan oturum · {formatDate(remembered.expiresAt)} tarihine dek
            </DropdownMenuLabel>
            <DropdownMenuItem onSelect={() => forget.mutate({})}>
              <MonitorOffIcon />
              Bu cihazı unut
            </DropdownMenuItem>
          </>
        )}
        <DropdownMenuSeparator />
        <DropdownMenuItem onSelect={signOut}>
          <LogOutIcon />
          Çıkış yap
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
