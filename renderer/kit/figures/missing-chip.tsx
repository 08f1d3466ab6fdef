import { BILGI_BEKLENIYOR, HESAPLANAMAZ } from '#shared/text/display.ts';
import { ProvenancePopover } from './provenance-popover.tsx';

interface Props {
  note?: string;
  /** Names of the inputs that are not there yet. */
  missing?: readonly string[];
  /** No input will come: there is no such value. */
  notCalculable?: boolean;
}

/** Stands for a value that isn't known. It never shows as a number, least of all as zero. */
export function MissingChip({ note, missing, notCalculable }: Props) {
  const label = notCalculable ? HESAPLANAMAZ : BILGI_BEKLENIYOR;
  return (
    <ProvenancePopover
      sources={[]}
      title={label}
      note={note ?? 'Bu değer için gerekli bilgi henüz girilmedi.'}
      missing={notCalculable ? undefined : missing}
    >
      <button
        type="button"
        className="inline-flex h-5 items-center whitespace-nowrap rounded-full border border-field-border/60 border-dashed bg-sunken px-2 font-normal text-muted text-xs hover:bg-hover"
      >
        {label}
      </button>
    </ProvenancePopover>
  );
}
