import { Avatar } from '#kit/page/avatar.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { ROLE_LABELS } from '#shared/access/roles.ts';
import type { UserSummary } from '#shared/contracts/users.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { RecoveryCell } from '../recovery/recovery-cell.tsx';

const scopeText = ({ allCompanies, companyIds }: UserSummary) =>
  allCompanies ? 'Tüm şirketler' : `${companyIds.length} şirket`;

function statusOf({ status, online, mustChangePassword, lockedUntil }: UserSummary) {
  if (status === 'kapali') return { label: 'Kapalı', tone: 'neutral' } as const;
  if (lockedUntil && Date.parse(lockedUntil) > Date.now())
    return {
      label: 'Beklemede',
      tone: 'danger',
      description: `Hatalı denemeler nedeniyle ${formatDateTime(lockedUntil)} tarihine dek giremez.`,
    } as const;
  if (online) return { label: 'Oturumu açık', tone: 'success' } as const;
  if (mustChangePassword)
    return {
      label: 'Geçici parola',
      tone: 'warning',
      description: 'İlk girişte parolasını değiştirmesi istenecek.',
    } as const;
  return { label: 'Etkin', tone: 'info' } as const;
}

export const USER_COLUMNS: readonly DataColumn<UserSummary>[] = [
  {
    id: 'displayName',
    header: 'Ad soyad',
    accessorFn: ({ displayName }) => displayName,
    cell: ({ id, displayName, avatarUpdatedAt }) => (
      <span className="flex items-center gap-2 font-medium">
        <Avatar decorative size="xs" name={displayName} userId={id} avatarUpdatedAt={avatarUpdatedAt} />
        {displayName}
      </span>
    ),
  },
  {
    id: 'username',
    header: 'Kullanıcı adı',
    accessorFn: ({ username }) => username,
    cell: ({ username }) => <span className="font-mono">{username}</span>,
  },
  { id: 'role', header: 'Rol', accessorFn: ({ role }) => ROLE_LABELS[role] },
  { id: 'scope', header: 'Şirket kapsamı', accessorFn: scopeText },
  {
    id: 'status',
    header: 'Durum',
    accessorFn: (user) => statusOf(user).label,
    cell: (user) => <StatusBadge {...statusOf(user)} />,
  },
  {
    id: 'recovery',
    header: 'Parola kurtarma',
    cell: ({ id }) => <RecoveryCell userId={id} />,
    meta: { exportable: false },
  },
  {
    id: 'lastLoginAt',
    header: 'Son giriş',
    accessorFn: ({ lastLoginAt }) => lastLoginAt,
    cell: ({ lastLoginAt }) => <span className="tabular-nums">{formatDateTime(lastLoginAt)}</span>,
    meta: { exportType: 'tarihsaat' },
  },
];
