/*
 * Draws warnings as rows with a severity icon, the message and a button that leads to the source.
 * The severity picks icon, colour and label from one table. The code is printed only if it has the
 * form of a name for people, but it stands in a data attribute of each row. Rows keep the given
 * order, so ranking them is up to the caller.
 */
import {
  ExternalLinkIcon,
  InfoIcon,
  type LucideIcon,
  OctagonAlertIcon,
  TriangleAlertIcon,
} from 'lucide-react';
import { withReadableDays } from '#shared/text/dates.ts';
import { classes } from '../classes.ts';
import { ActionButton } from '../page/action-button.tsx';
import { EmptyState } from '../page/empty-state.tsx';

interface SeverityMeta {
  icon: LucideIcon;
  className: string;
  label: string;
}

/**
 * `satisfies` checks the shape of the entries yet keeps their exact keys, from which `WarningItem`
 * takes its severities. An annotation as a Record of strings would let any string through.
 */
const SEVERITY_META = {
  kritik: { icon: OctagonAlertIcon, className: 'text-danger', label: 'Kritik' },
  uyari: { icon: TriangleAlertIcon, className: 'text-warning', label: 'Uyarı' },
  bilgi: { icon: InfoIcon, className: 'text-info', label: 'Bilgi' },
} as const satisfies Record<string, SeverityMeta>;

export interface WarningItem {
  id: string;
  /**
   * Printed when it is capitals, an optional hyphen and digits to the end: "KK-12" and "KK12"
   * pass, "KK-12a" doesn't.
   */
  code: string;
  severity: keyof typeof SEVERITY_META;
  message: string;
  /** Leads to what the warning is about. */
  onOpenSource?(): void;
}

/** "KK-12" is a name that people use; "mukerrer-satir" is the program's own. */
const warningLabel = ({ code }: WarningItem): string | null =>
  /^[A-ZÇĞİÖŞÜ]+-?\d+$/.test(code) ? code : null;

interface Props {
  items: readonly WarningItem[];
  emptyText?: string;
}

export function WarningList({ items, emptyText = 'Uyarı yok.' }: Props) {
  if (!items.length) return <EmptyState compact title={emptyText} />;
  return (
    <ul className="divide-y rounded-lg border bg-surface">
      {items.map((item) => (
        <WarningRow key={item.id} item={item} />
      ))}
    </ul>
  );
}

/**
 * The button stands in every row; without `onOpenSource` it is handed a reason for being disabled.
 */
function WarningRow({ item }: { item: WarningItem }) {
  // `Icon` needs its capital, since JSX takes a lower-case tag for an HTML element.
  const { icon: Icon, className, label } = SEVERITY_META[item.severity];
  const ownLabel = warningLabel(item);
  return (
    <li data-kod={item.code} className="flex items-start gap-3 px-4 py-3">
      <Icon role="img" aria-label={label} className={classes('mt-0.5 size-4 shrink-0', className)} />
      <div className="min-w-0 flex-1">
        <p className="text-xs">
          {ownLabel && <span className="text-muted">{ownLabel} · </span>}
          <span className={classes('font-medium', className)}>{label}</span>
        </p>
        <p>{withReadableDays(item.message)}</p>
      </div>
      <ActionButton
        variant="outline"
        size="sm"
        title="Kaynağı aç"
        disabledReason={item.onOpenSource ? null : 'Bu uyarı için kaynak ekranı yok.'}
        onClick={item.onOpenSource}
      >
        <ExternalLinkIcon />
        Kaynağı aç
      </ActionButton>
    </li>
  );
}
