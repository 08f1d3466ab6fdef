/*
 * Draws the rows of the search results. The exported items each turn one sort of result, a screen,
 * a record or a help topic, into the props of the shared Row, which holds the markup, the
 * highlight and the mouse handling. Row keeps no state: the caller says which index is selected
 * and hears of hovering and clicks by index. Keys are handled by the search field, so the rows
 * stay out of the tab order.
 */
import {
  BookOpenIcon,
  BriefcaseBusinessIcon,
  BriefcaseIcon,
  Building2Icon,
  CoinsIcon,
  ContactIcon,
  CornerDownLeftIcon,
  FlaskConicalIcon,
  HandshakeIcon,
  LandmarkIcon,
  LightbulbIcon,
  ListChecksIcon,
  type LucideIcon,
  MilestoneIcon,
  PackageCheckIcon,
  RocketIcon,
  ScaleIcon,
  ScrollTextIcon,
  ShieldCheckIcon,
  SproutIcon,
  StampIcon,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { classes } from '#kit/classes.ts';
import type { HelpResult, RecordResult } from '#shared/contracts/ozet/genelbakis.ts';
import { SEARCH_KIND_LABELS, type SearchKind } from '#shared/ozet/search/record-kinds.ts';
import { useRouteClosed } from '../menu/menu-state.ts';
import { recordTarget } from './record-target.ts';
import type { ScreenEntry } from './screen-entries.ts';

/**
 * Every kind needs an icon here to compile; several kinds may share one.
 */
const KIND_ICON: Readonly<Record<SearchKind, LucideIcon>> = {
  banka: LandmarkIcon,
  urun: BriefcaseBusinessIcon,
  cek: ScrollTextIcon,
  musteri: ContactIcon,
  teminat: ShieldCheckIcon,
  surec: ListChecksIcon,
  tesvik_belgesi: ScrollTextIcon,
  yatirim_degerlendirmesi: MilestoneIcon,
  arge_merkezi: FlaskConicalIcon,
  destek_proje: BriefcaseIcon,
  arge_personeli: ContactIcon,
  tubitak_dosyasi: RocketIcon,
  teknokent: Building2Icon,
  girisim_finansman: RocketIcon,
  fikri_hak: LightbulbIcon,
  ymm_dosyasi: StampIcon,
  kosgeb_dosyasi: HandshakeIcon,
  kurulus: SproutIcon,
  gumruk_dosya: PackageCheckIcon,
  doviz_dosya: CoinsIcon,
  mevzuat_arastirmasi: ScaleIcon,
  mevzuat_belgesi: ScaleIcon,
};

/**
 * The palette uses the same id to announce the active row and to scroll it into view, so ids must
 * be built only through this function.
 */
export const rowId = (index: number) => `arama-sonuc-${index}`;

interface RowProps {
  /** Stands before the first row of its kind. */
  heading?: string;
  /**
   * The position in the whole list, counted across headings; it also makes the row's element id.
   */
  index: number;
  selected: boolean;
  onHover(index: number): void;
  onChoose(index: number): void;
}

interface FrameProps extends RowProps {
  title: ReactNode;
  /** Beside the title, small. */
  place: string;
  detail?: string;
  icon?: LucideIcon;
  chips?: ReactNode;
  /**
   * Greys the row, marks it for assistive technology and takes away the Enter sign. Clicks are
   * still passed to onChoose, which has to decide what happens.
   */
  disabled?: boolean;
  /**
   * Only greys the text; the row otherwise looks and acts like one that can be chosen.
   */
  muted?: boolean;
  resultId?: string;
}

/**
 * The heading is drawn outside the option element, so it is neither highlighted nor clickable. An
 * unselected row passes undefined for data-highlighted because React would write false out as the
 * text "false", and a style that asks only for the attribute would then match.
 */
function Row({
  heading,
  index,
  selected,
  onHover,
  onChoose,
  title,
  place,
  detail,
  icon: Icon,
  chips,
  disabled,
  muted,
  resultId,
}: FrameProps) {
  return (
    <>
      {heading && (
        <div role="presentation" className="px-3 pt-3 pb-1 font-medium text-muted text-xs">
          {heading}
        </div>
      )}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the search field takes the keys for the whole list */}
      <div
        id={rowId(index)}
        role="option"
        tabIndex={-1}
        aria-selected={selected}
        data-highlighted={selected || undefined}
        aria-disabled={disabled}
        data-sonuc={resultId}
        onMouseMove={() => onHover(index)}
        onClick={() => onChoose(index)}
        className={classes(
          'flex min-h-9 scroll-my-2 items-center gap-2.5 rounded-md px-3 py-1.5',
          selected && 'bg-accent-soft',
          (muted || disabled) && 'text-muted',
          disabled ? 'cursor-not-allowed' : 'cursor-default',
        )}
      >
        {Icon && <Icon aria-hidden className="size-4 shrink-0 text-muted" />}
        <span className="grid min-w-0 flex-1">
          <span className="flex min-w-0 items-baseline gap-2">
            <span className="truncate">{title}</span>
            <span className="min-w-0 shrink-[2] truncate text-muted text-xs">{place}</span>
          </span>
          {detail && <span className="truncate text-muted text-xs">{detail}</span>}
        </span>
        {chips}
        {selected && !disabled && <CornerDownLeftIcon aria-hidden className="size-3.5 shrink-0 text-muted" />}
      </div>
    </>
  );
}

function Chip({ children, title }: { children: ReactNode; title?: string }) {
  return (
    <span title={title} className="shrink-0 rounded-sm bg-hover px-1.5 py-0.5 text-muted text-xs">
      {children}
    </span>
  );
}

/**
 * The chip itself stays short; the full reason shows as its tooltip.
 */
const ClosedChip = ({ reason }: { reason: string }) => <Chip title={reason}>kapalı modül</Chip>;

export function ScreenRowItem({ screen, ...row }: RowProps & { screen: ScreenEntry }) {
  const { title, groupPath, closed, disabledReason } = screen;
  // A screen whose menu place is closed is muted and gets a chip, but isn't disabled. Any other
  // reason disables the row and is written out: 'Yakında' with closed false gives a blocked row,
  // while the same field with closed true gives only the chip and its tooltip.
  const blocked = disabledReason !== null && !closed;
  return (
    <Row
      {...row}
      title={title}
      place={groupPath}
      muted={closed}
      disabled={blocked}
      chips={
        <>
          {closed && disabledReason && <ClosedChip reason={disabledReason} />}
          {blocked && <span className="shrink-0 text-xs">{disabledReason}</span>}
        </>
      }
    />
  );
}

/**
 * Whether the chip for a closed module appears depends on the path from recordTarget, so it
 * follows the screen that would show the record. Empty parts of the detail are dropped before
 * joining: without a subtitle only the company name remains, with no dot before it.
 */
export function RecordRowItem({ record, ...row }: RowProps & { record: RecordResult }) {
  const { kind, title, subtitle, companyName, statusLabel } = record;
  const { isClosed, hint } = useRouteClosed();
  return (
    <Row
      {...row}
      icon={KIND_ICON[kind]}
      title={title}
      place={SEARCH_KIND_LABELS[kind]}
      detail={[subtitle, companyName].filter(Boolean).join(' · ')}
      chips={
        <>
          {isClosed(recordTarget(record).path) && <ClosedChip reason={hint} />}
          {statusLabel && <Chip>{statusLabel}</Chip>}
        </>
      }
    />
  );
}

/**
 * The topic's id is passed as resultId, which ends up in the data-sonuc attribute; the other row
 * types leave that attribute out.
 */
export function HelpRowItem({ help, ...row }: RowProps & { help: HelpResult }) {
  return (
    <Row
      {...row}
      icon={BookOpenIcon}
      title={help.title}
      place={`Kitapçık · ${help.path}`}
      detail={help.snippet}
      resultId={help.id}
    />
  );
}
