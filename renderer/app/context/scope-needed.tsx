import { Building2Icon, CalendarPlusIcon, type LucideIcon } from 'lucide-react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { AddPeriod } from '../../yonetim/periods/add-period.tsx';
import { openPicker } from '../links/open-picker.ts';
import { useAppContext } from './app-context.ts';

interface Props {
  title?: string;
  /** For what the screen needs it. */
  description: string | null;
  icon?: LucideIcon;
  compact?: boolean;
}

/** Stands where a screen needs one company, or one of its periods: with the choice itself, or the way to what is missing. */
export function ScopeNeeded({ title = 'Bir şirket seçin', icon = Building2Icon, ...texts }: Props) {
  const { company, periods, setPeriodId } = useAppContext();
  if (company && !periods.length)
    return (
      <EmptyState
        icon={CalendarPlusIcon}
        title="Bu şirketin dönemi yok"
        description="Bu ekran bir mali dönem için çalışır; önce şirkete bir dönem ekleyin."
        compact={texts.compact}
        action={<AddPeriod onAdded={setPeriodId} />}
      />
    );
  return (
    <EmptyState
      {...texts}
      icon={icon}
      title={title}
      action={
        <Button onClick={() => openPicker(company ? 'donem' : 'sirket')}>
          {company ? 'Dönem seç' : 'Şirket seç'}
        </Button>
      }
    />
  );
}
