/*
 * Draws the kinds of source as a row of radio cards and reports the chosen one; the parent holds
 * the value. One table supplies the cards, their order and the type of the kinds, so the three
 * can't drift apart.
 */
import { CheckIcon, DatabaseIcon, FileArchiveIcon, FolderOpenIcon, PlugIcon } from 'lucide-react';
import { RadioGroup } from 'radix-ui';

/**
 * Being const keeps each kind a literal; otherwise the type below would widen to string. A kind
 * added here also needs its flow in the window's map.
 */
const KIND_META = [
  {
    kind: 'mevcut',
    icon: DatabaseIcon,
    title: 'Mevcut bağlantı',
    text: 'Bağlı sunucudan yeni firma ya da yıl ekleyin.',
  },
  {
    kind: 'yeni',
    icon: PlugIcon,
    title: 'Yeni bağlantı',
    text: 'Programın SQL Server’ına salt okunur bağlanın.',
  },
  {
    kind: 'yedek',
    icon: FileArchiveIcon,
    title: 'Yedek dosyası',
    text: 'SQL Server ya da GMS.NET yedeklerinden okuyun.',
  },
  {
    kind: 'klasor',
    icon: FolderOpenIcon,
    title: 'Program klasörü',
    text: 'Zirve klasöründeki firmaları ve yılları alın.',
  },
] as const;
export type SourceKind = (typeof KIND_META)[number]['kind'];

interface Props {
  value: SourceKind;
  onChange(kind: SourceKind): void;
  disabled: boolean;
  /**
   * True only once the connections are loaded and there are none, so the first card isn't disabled
   * while they load.
   */
  noConnection: boolean;
}

/**
 * The radio group reports a plain string; looking it up in the table gives back a typed kind, and
 * an unknown one leaves the value as it is.
 */
export function KindCards({ value, onChange, disabled, noConnection }: Props) {
  return (
    <RadioGroup.Root
      aria-label="Kaynak türü"
      value={value}
      disabled={disabled}
      onValueChange={(chosen) => onChange(KIND_META.find(({ kind }) => kind === chosen)?.kind ?? value)}
      className="grid grid-cols-4 gap-3"
    >
      {KIND_META.map(({ kind, icon: Icon, title, text }) => {
        // The card stays visible, with a hint in place of its text that points to the new
        // connection.
        const unavailable = kind === 'mevcut' && noConnection;
        return (
          <RadioGroup.Item
            key={kind}
            value={kind}
            disabled={unavailable}
            data-kaynak-turu={kind}
            className="grid content-start gap-1 rounded-lg border p-3 text-left transition-colors hover:bg-hover disabled:opacity-60 data-[state=checked]:border-accent data-[state=checked]:bg-accent-soft"
          >
            <span className="flex items-center gap-2 font-semibold">
              <Icon aria-hidden className="size-4 shrink-0 text-accent" />
              {title}
              {kind === value && <CheckIcon aria-hidden className="ml-auto size-4 shrink-0 text-accent" />}
            </span>
            <span className="text-muted text-xs">
              {unavailable ? 'Henüz program bağlantısı yok; “Yeni bağlantı” ile başlayın.' : text}
            </span>
          </RadioGroup.Item>
        );
      })}
    </RadioGroup.Root>
  );
}
