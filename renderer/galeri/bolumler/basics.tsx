/*
 * Renders live samples of the basic interface controls, grouped under titled Demo frames: buttons,
 * badges, choices, menus and overlays, tabs, progress and scrolling. Most samples are static or
 * keep their own state inside the control; Choices and Menu hold React state because they show
 * controlled use. Nothing is loaded or saved, and the buttons have no click handlers of their own.
 */
import { ArchiveIcon, PencilIcon, PlusIcon } from 'lucide-react';
import { useState } from 'react';
import { BAND_KEYS } from '#kit/figures/bands.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Button } from '#kit/primitives/button.tsx';
import { Checkbox, RadioGroup, RadioGroupItem, Switch } from '#kit/primitives/choice.tsx';
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '#kit/primitives/dropdown-menu.tsx';
import { Label } from '#kit/primitives/input.tsx';
import {
  Popover,
  PopoverContent,
  PopoverTrigger,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from '#kit/primitives/popover.tsx';
import { Progress } from '#kit/primitives/progress.tsx';
import { ScrollArea } from '#kit/primitives/scroll-area.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#kit/primitives/tabs.tsx';
import { Demo } from '../demo.tsx';

/**
 * Crossed with SIZES below, this gives a grid of 15 buttons, one line per size.
 */
const VARIANTS = ['default', 'outline', 'ghost', 'destructive', 'link'] as const;
const SIZES = ['sm', 'default', 'lg'] as const;
/**
 * Typed as Tone, so a misspelt or removed tone fails to compile; a newly added one has to be
 * entered by hand to be shown.
 */
const TONES: readonly Tone[] = ['neutral', 'success', 'warning', 'danger', 'info', 'accent', 'system'];
/**
 * Twenty lines are far taller than the h-24 box they are put in, so the scroll area really has
 * something to scroll. The texts run from "1. satır" to "20. satır" and are unique, which lets
 * them serve as keys.
 */
const LINES = Array.from({ length: 20 }, (_, index) => `${index + 1}. satır`);

/**
 * Lays the samples out in one column, or two on wide screens. Buttons with nothing but an icon
 * carry an aria-label, as they have no text to be announced by; the progress bar has one for the
 * same reason. asChild makes the popover and tooltip triggers use the given Button itself, where
 * otherwise a button would be nested in a button. Each tab's value must match that of its content;
 * "kapali" has no content because its trigger is disabled and can't be selected.
 */
export function BasicSamples() {
  return (
    <div className="grid gap-5 xl:grid-cols-2">
      <Demo title="Button">
        {SIZES.map((size) => (
          <div key={size} className="flex flex-wrap items-center gap-3">
            {VARIANTS.map((variant) => (
              <Button key={variant} variant={variant} size={size}>
                Kaydet
              </Button>
            ))}
          </div>
        ))}
        <div className="flex flex-wrap items-center gap-3">
          <Button>
            <PlusIcon />
            Yeni şirket
          </Button>
          <Button disabled>Kaydediliyor…</Button>
          <Button variant="outline" disabled>
            Vazgeç
          </Button>
          <Button variant="outline" size="icon-sm" aria-label="Düzenle">
            <PencilIcon />
          </Button>
          <Button variant="ghost" size="icon-xs" aria-label="Arşive al">
            <ArchiveIcon />
          </Button>
        </div>
      </Demo>
      <Demo title="StatusBadge">
        <div className="flex flex-wrap gap-2">
          {TONES.map((tone) => (
            <StatusBadge key={tone} tone={tone} label={tone} />
          ))}
        </div>
        <div className="flex flex-wrap gap-2">
          {BAND_KEYS.map((band) => (
            <StatusBadge key={band} band={band} />
          ))}
          <StatusBadge tone="warning" label="Açıklamalı" description="Üzerine gelince okunur." hideSymbol />
        </div>
      </Demo>
      <Demo title="Checkbox, RadioGroup, Switch">
        <Choices />
      </Demo>
      <Demo title="DropdownMenu, Popover, Tooltip">
        <div className="flex flex-wrap gap-3">
          <Menu />
          <Popover>
            <PopoverTrigger asChild>
              <Button variant="outline">Açıklama</Button>
            </PopoverTrigger>
            <PopoverContent>Tetikleyenin yanında açılır, dışına basınca kapanır.</PopoverContent>
          </Popover>
          <Tooltip>
            <TooltipTrigger asChild>
              <Button variant="outline">İpucu</Button>
            </TooltipTrigger>
            <TooltipContent>Fareyle ya da klavyeyle üzerine gelince görünür.</TooltipContent>
          </Tooltip>
        </div>
      </Demo>
      <Demo title="Tabs">
        <Tabs defaultValue="ozet">
          <TabsList>
            <TabsTrigger value="ozet">Özet</TabsTrigger>
            <TabsTrigger value="ayrinti">Ayrıntı</TabsTrigger>
            <TabsTrigger value="kapali" disabled>
              Kapalı
            </TabsTrigger>
          </TabsList>
          <TabsContent value="ozet">Özet içeriği</TabsContent>
          <TabsContent value="ayrinti">Ayrıntı içeriği</TabsContent>
        </Tabs>
      </Demo>
      <Demo title="Progress, Skeleton, ScrollArea">
        <Progress value={40} aria-label="Yükleme" />
        <Skeleton className="h-9" />
        <ScrollArea className="h-24 rounded-md border">
          <ul className="p-3">
            {LINES.map((line) => (
              <li key={line}>{line}</li>
            ))}
          </ul>
        </ScrollArea>
      </Demo>
    </div>
  );
}

/**
 * Shows the choice controls in their various states. Each control sits inside its Label, so a
 * click on the text reaches it without an id to join the two. The radio group is given only a
 * default value and keeps the selection itself, unlike the checkbox and switch that follow the
 * state below.
 */
function Choices() {
  // Shared by the first checkbox and the switch, so changing either one moves both. The checkbox
  // can report "indeterminate" besides true and false, hence the comparison with true, which maps
  // it to false; the switch reports a plain boolean and can take the setter directly. The second
  // checkbox has a fixed value and no handler, so clicking it leaves it half-checked.
  const [on, setOn] = useState(true);
  return (
    <div className="flex flex-wrap items-start gap-6">
      <div className="grid gap-2">
        <Label className="flex items-center gap-2 font-normal">
          <Checkbox checked={on} onCheckedChange={(state) => setOn(state === true)} />
          Seçili
        </Label>
        <Label className="flex items-center gap-2 font-normal">
          <Checkbox checked="indeterminate" />
          Bir kısmı
        </Label>
        <Label className="flex items-center gap-2 font-normal">
          <Checkbox disabled />
          Kapalı
        </Label>
      </div>
      <RadioGroup defaultValue="bilanco">
        <Label className="flex items-center gap-2 font-normal">
          <RadioGroupItem value="bilanco" />
          Bilanço esası
        </Label>
        <Label className="flex items-center gap-2 font-normal">
          <RadioGroupItem value="isletme" />
          İşletme hesabı
        </Label>
      </RadioGroup>
      <Label className="flex items-center gap-2 font-normal">
        <Switch checked={on} onCheckedChange={setOn} />
        Bildirimler
      </Label>
    </div>
  );
}

/**
 * Shows a dropdown with the usual kinds of entry: label, plain, disabled, checkable, submenu,
 * separator and destructive. The plain entries have no select handler, so choosing one just closes
 * the menu, including the one for permanent deletion.
 */
function Menu() {
  // Lives outside the menu content, which is removed when the menu closes, so the tick is still
  // right when it opens again. It starts ticked and affects nothing but this one entry.
  const [archived, setArchived] = useState(true);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button variant="outline">Menü</Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start">
        <DropdownMenuLabel>Şirket</DropdownMenuLabel>
        <DropdownMenuItem>Düzenle</DropdownMenuItem>
        <DropdownMenuItem disabled>Kopyala</DropdownMenuItem>
        <DropdownMenuCheckboxItem checked={archived} onCheckedChange={setArchived}>
          Arşivdekiler
        </DropdownMenuCheckboxItem>
        <DropdownMenuSub>
          <DropdownMenuSubTrigger inset>Dışa aktar</DropdownMenuSubTrigger>
          <DropdownMenuSubContent>
            <DropdownMenuItem>PDF</DropdownMenuItem>
            <DropdownMenuItem>Excel</DropdownMenuItem>
          </DropdownMenuSubContent>
        </DropdownMenuSub>
        <DropdownMenuSeparator />
        <DropdownMenuItem variant="destructive">Kalıcı sil</DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
