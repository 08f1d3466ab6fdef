import { useQueryClient } from '@tanstack/react-query';
import { classes } from '#kit/classes.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from '#kit/primitives/popover.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { ROLE_LABELS } from '#shared/access/roles.ts';
import { FISCAL_PERIOD_STATUS_LABELS } from '#shared/sirket/periods/periods.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useApiQuery, useZvEvent } from '../api/hooks.ts';
import { useAppContext } from '../context/app-context.ts';

const TONES = { warning: 'text-warning', danger: 'text-danger', success: 'text-success' } as const;

interface ItemProps {
  label: string;
  value: string;
  tooltip: string;
  tone?: keyof typeof TONES;
}

export function Item({ label, value, tooltip, tone }: ItemProps) {
  return (
    <Tooltip>
      <TooltipTrigger className="cursor-default truncate rounded-sm">
        {label}: <span className={classes('font-medium', tone ? TONES[tone] : 'text-ink')}>{value}</span>
      </TooltipTrigger>
      <TooltipContent side="top">{tooltip}</TooltipContent>
    </Tooltip>
  );
}

export function StatusBar() {
  const { user, status } = useAuth();
  const { period } = useAppContext();
  const { data: program } = useApiQuery('system.ping', {}, { staleTime: Number.POSITIVE_INFINITY });
  return (
    <footer className="flex h-7 shrink-0 items-center gap-5 border-t bg-sunken px-4 text-muted text-xs">
      {user && (
        <Item label="Rol" value={ROLE_LABELS[user.role]} tooltip="Yetkileriniz bu role göre belirlenir." />
      )}
      {period && (
        <Item
          label="Dönem"
          value={FISCAL_PERIOD_STATUS_LABELS[period.status]}
          tone={period.status === 'acik' ? undefined : 'warning'}
          tooltip={
            period.status === 'acik'
              ? 'Seçili döneme kayıt girilebilir.'
              : 'Seçili dönem açık değil; kayıtları değiştirilemez.'
          }
        />
      )}
      {status && (
        <Item
          label="Kilit"
          value={`${status.idleLockMinutes} dk`}
          tooltip="Bu süre boyunca çalışmazsanız oturum kilitlenir."
        />
      )}
      <BackupItem />
      <span className="ml-auto shrink-0">Sürüm {program?.version ?? '—'}</span>
    </footer>
  );
}

function BackupItem() {
  const cache = useQueryClient();
  const { data } = useApiQuery('yedek.status', {});
  useZvEvent('backup.completed', () => void cache.invalidateQueries({ queryKey: ['yedek.status'] }));
  if (!data) return null;
  const { last, autoEnabled, reminderDue } = data;
  const tooltip = reminderDue
    ? 'Başka bir bilgisayarda da açılan parolalı yedeğin zamanı geldi.'
    : `Otomatik yedekleme ${autoEnabled ? 'açık' : 'kapalı'}.`;
  return (
    <Item
      label="Son yedek"
      value={last ? formatDate(last.at) : 'yok'}
      tone={last && !reminderDue ? undefined : 'warning'}
      tooltip={tooltip}
    />
  );
}
