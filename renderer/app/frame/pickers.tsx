/*
 * Draws the two dropdowns that choose the company and the period for the whole application. The
 * selection itself lives in the app context: each menu shows the context's value and writes the
 * choice back through its setter. Both share one trigger button. The company menu also leads to
 * the two ways of adding a company, and the period menu additionally tidies the address, whose
 * filters could otherwise outweigh the choice.
 */
import {
  Building2Icon,
  CalendarRangeIcon,
  ChevronDownIcon,
  DatabaseIcon,
  LockIcon,
  type LucideIcon,
  PlusIcon,
} from 'lucide-react';
import { type ComponentProps, lazy, Suspense, useState } from 'react';
import { classes } from '#kit/classes.ts';
import { Button } from '#kit/primitives/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#kit/primitives/dropdown-menu.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { GECICI_SIRKET_AD, GECICI_SIRKET_ID } from '#shared/contracts/temporary-company.ts';
import { EVERY_PERIOD } from '#shared/sirket/periods/periods.ts';
import { ALL_COMPANIES, useAppContext } from '../context/app-context.ts';
import { useUrlFilters } from '../context/url-filters.ts';
import { AddFromSourceWindow, openAddFromSource, sirketEklemeEylemleri } from '../links/company-actions.tsx';
import { usePickerOpen } from '../links/open-picker.ts';

/**
 * The radio group works with strings, while the context says null for all periods. This value
 * stands for that null in the menu, and `choose` turns it back.
 */
const ALL_PERIODS = '';

/**
 * `lazy` expects a module with a default export, so the named one is handed over under that name.
 * The import starts when the window is first rendered.
 */
const NewCompanyWindow = lazy(async () => ({
  default: (await import('../../yonetim/companies/form/new-company-window.tsx')).YeniSirketPenceresi,
}));

/**
 * Everything a `Button` takes is allowed too, so callers can add data attributes or classes.
 */
interface TriggerProps extends ComponentProps<typeof Button> {
  icon: LucideIcon;
  label: string;
  value: string;
}

/**
 * The button shows just the value; the label is heard with it, as in "Şirket: Beta Gıda". A long
 * value is cut off, so the title carries it in full. `className` is taken out of the props and
 * merged, whereas the remaining props are spread last and would replace the button's own
 * attributes of the same name.
 */
function PickerTrigger({ icon: Icon, label, value, className, ...props }: TriggerProps) {
  return (
    <DropdownMenuTrigger asChild>
      <Button
        variant="ghost"
        size="sm"
        aria-label={`${label}: ${value}`}
        title={value}
        className={classes('min-w-0 shrink gap-1.5 px-2 text-base', className)}
        {...props}
      >
        <Icon aria-hidden className="text-muted" />
        <span className="truncate">{value}</span>
        <ChevronDownIcon aria-hidden className="size-3.5 text-muted" />
      </Button>
    </DropdownMenuTrigger>
  );
}

/**
 * The entry for all companies is left out when there is exactly one company, where it would offer
 * no real choice; it stays when the list is empty. The temporary company is offered in either
 * case.
 */
export function CompanyPicker() {
  const { companyId, company, companies, setCompanyId } = useAppContext();
  const { reasonFor } = usePermission();
  // The window for a new company is mounted just while this is true. Its code is therefore not
  // loaded before it is wanted, and its own component state starts afresh with each opening.
  const [adding, setAdding] = useState(false);
  const opening = usePickerOpen('sirket');
  // A reason of null means the action is allowed. Any other value disables the menu item and
  // becomes its tooltip, so the user sees why; hence the checks against null and not for truth.
  const { yeni: addReason, kaynak: sourceReason } = sirketEklemeEylemleri(reasonFor);
  return (
    <>
      <DropdownMenu {...opening}>
        <PickerTrigger
          icon={Building2Icon}
          label="Şirket"
          value={company?.name ?? 'Tüm şirketler'}
          className="max-w-72 font-semibold"
          data-sirket-secici
        />
        <DropdownMenuContent align="start" className="w-80">
          <DropdownMenuRadioGroup value={companyId} onValueChange={(id) => void setCompanyId(id)}>
            {companies.length !== 1 && (
              <>
                <DropdownMenuRadioItem value={ALL_COMPANIES}>Tüm şirketler</DropdownMenuRadioItem>
                <DropdownMenuSeparator />
              </>
            )}
            {companies.map(({ id, code, name }) => (
              <DropdownMenuRadioItem key={id} value={id} textValue={name} data-sirket-ogesi={id}>
                <span className="truncate">{name}</span>
                <span className="ml-auto shrink-0 text-muted text-xs">{code}</span>
              </DropdownMenuRadioItem>
            ))}
            <DropdownMenuSeparator />
            <DropdownMenuRadioItem value={GECICI_SIRKET_ID} data-sirket-ogesi={GECICI_SIRKET_ID}>
              {GECICI_SIRKET_AD}
              <span className="ml-auto text-muted text-xs">kayıt tutmaz</span>
            </DropdownMenuRadioItem>
          </DropdownMenuRadioGroup>
          <DropdownMenuSeparator />
          <DropdownMenuItem
            disabled={addReason !== null}
            title={addReason ?? undefined}
            onSelect={() => setAdding(true)}
          >
            <PlusIcon />
            Yeni şirket ekle
          </DropdownMenuItem>
          <DropdownMenuItem
            data-sirket-eylem="kaynak"
            disabled={sourceReason !== null}
            title={sourceReason ?? undefined}
            onSelect={openAddFromSource}
          >
            <DatabaseIcon />
            Muhasebe programından / yedekten ekle…
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <AddFromSourceWindow />
      {adding && (
        <Suspense>
          <NewCompanyWindow open onOpenChange={setAdding} />
        </Suspense>
      )}
    </>
  );
}

/**
 * Without any period there is nothing to choose, and the picker disappears. The hooks stand above
 * that return because React needs them called in the same order on each render.
 */
export function PeriodPicker() {
  const { period, periods, periodId, setPeriodId } = useAppContext();
  const [filters, setFilters] = useUrlFilters();
  const opening = usePickerOpen('donem');
  if (!periods.length) return null;
  // Sets the period in the context first, then corrects the address where needed.
  const choose = (id: string) => {
    setPeriodId(id === ALL_PERIODS ? null : id);
    // With its run or every period in the address, the screen would go on showing what it did.
    const { calistirma, donem, ...others } = filters;
    // Three cases. If the address asks for every period, both `donem` and `calistirma` go, and the
    // other filters stay. If it names a run, the run alone goes and `donem` is put back as it was.
    // With neither, the address isn't touched. So a `calistirma` beside `donem` set to
    // `EVERY_PERIOD` and a `satir` leaves just `satir`.
    if (donem === EVERY_PERIOD) setFilters(others);
    else if (calistirma) setFilters({ ...others, donem });
  };
  return (
    <DropdownMenu {...opening}>
      <PickerTrigger
        icon={CalendarRangeIcon}
        label="Dönem"
        value={period?.label ?? 'Tüm dönemler'}
        className="max-w-40 shrink-0"
      />
      <DropdownMenuContent align="start" className="w-56">
        <DropdownMenuRadioGroup value={periodId ?? ALL_PERIODS} onValueChange={choose}>
          <DropdownMenuRadioItem value={ALL_PERIODS}>Tüm dönemler</DropdownMenuRadioItem>
          <DropdownMenuSeparator />
          {periods.map(({ id, label, status }) => (
            <DropdownMenuRadioItem key={id} value={id}>
              <span className="truncate">{label}</span>
              {status === 'kapali' && (
                <LockIcon aria-label="Kapalı" className="ml-auto size-3.5 text-muted" />
              )}
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
