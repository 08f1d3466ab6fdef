/*
 * Draws one table row for a notification category, with its classes and a switch for each channel.
 * The row keeps no state: it works out what the switches show from the stored preference and
 * passes each change to its parent.
 */
import { LockIcon } from 'lucide-react';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Switch } from '#kit/primitives/choice.tsx';
import { KLASS_LOOK } from '#renderer/app/frame/bell/notification-row.tsx';
import { NOTIFICATION_KLASS_LABELS } from '#shared/bildirim/badge.ts';
import type { NotificationCategoryDto, NotificationPreference } from '#shared/contracts/bildirim/bildirim.ts';

type Channels = Pick<NotificationPreference, 'channelInapp' | 'channelDesktop'>;

interface Props {
  category: NotificationCategoryDto;
  preference: NotificationPreference;
  saving: boolean;
  onChange(preference: NotificationPreference, channels: Channels): void;
}

export function CategoryRow({ category, preference, saving, onChange }: Props) {
  const { label, description, klasses, lockReason, managersOnly } = category;
  const { locked, visible, enabled } = preference;
  // What takes effect, not what is stored. A locked category shows both channels on; a disabled
  // one shows both off, even if its channels are stored as on.
  const shown: Channels = {
    channelInapp: locked || (enabled && preference.channelInapp),
    channelDesktop: locked || (enabled && preference.channelDesktop),
  };
  // Can't be true for a locked category, as both its channels show on.
  const isOff = !shown.channelInapp && !shown.channelDesktop;
  // A change sends both channels, built on the shown values. If a disabled category has in-app
  // stored as on and the user turns on desktop, the parent gets in-app false and desktop true, so
  // no second channel comes on unasked.
  const channelSwitch = (channel: keyof Channels, name: string) => (
    <td title={lockReason ?? undefined}>
      <Switch
        aria-label={`${label}: ${name}`}
        checked={shown[channel]}
        disabled={locked || !visible || saving}
        onCheckedChange={(checked) => onChange(preference, { ...shown, [channel]: checked })}
      />
    </td>
  );
  return (
    <tr>
      <th scope="row">
        <span className="flex items-center gap-2 font-medium">
          {locked && <LockIcon role="img" aria-label="Kilitli" className="size-3.5 shrink-0 text-muted" />}
          {label}
          {isOff && <StatusBadge label="Kapalı" description="Bu kategoride bildirim gelmez." />}
        </span>
        <span className="block text-muted">{description}</span>
        {!visible && (
          <span className="block text-warning">
            {managersOnly
              ? 'Bu kategori yalnız Kullanıcı yönetimi yetkisi olanlara gösterilir; sizin bildirim merkezinizde görünmez.'
              : 'Bu kategori yalnız müşteri dosyalarını görenlere gösterilir; sizin bildirim merkezinizde görünmez.'}
          </span>
        )}
      </th>
      <td>
        <span className="flex flex-wrap gap-1">
          {klasses.map((klass) => (
            <StatusBadge key={klass} label={NOTIFICATION_KLASS_LABELS[klass]} tone={KLASS_LOOK[klass].tone} />
          ))}
        </span>
      </td>
      {channelSwitch('channelInapp', 'bildirim merkezi')}
      {channelSwitch('channelDesktop', 'Windows bildirimi')}
    </tr>
  );
}
