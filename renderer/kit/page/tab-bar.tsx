/*
 * Draws a row of tabs with optional counts, and below it the panel of the chosen one. The caller
 * owns the chosen value: a click only reports through onChange, and the row changes once a new
 * value comes back in. Without children no panel exists, so the triggers drop their aria-controls
 * rather than point at nothing.
 */
import type { ReactNode } from 'react';
import { formatInteger } from '#shared/text/display.ts';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '../primitives/tabs.tsx';

export interface Tab<Value extends string = string> {
  value: Value;
  label: string;
  /**
   * Zero is still drawn; only a count left undefined hides the figure.
   */
  count?: number;
}

interface Props<Value extends string> {
  tabs: readonly Tab<Value>[];
  value: Value;
  onChange(value: Value): void;
  /** What concerns the lists of all tabs; it ends their row. */
  end?: ReactNode;
  /** What the chosen tab shows. */
  children?: ReactNode;
}

export function TabBar<Value extends string>({ tabs, value, onChange, end, children }: Props<Value>) {
  // Radix hands back a plain string; looking it up among the tabs regains the narrower Value type
  // without a cast, and a string that matches no tab is ignored.
  const choose = (chosen: string) => {
    const tab = tabs.find((known) => known.value === chosen);
    if (tab) onChange(tab.value);
  };
  return (
    <Tabs value={value} onValueChange={choose}>
      <div className="flex items-center gap-4">
        <TabsList variant="line" className="min-w-0 flex-1 flex-wrap">
          {tabs.map((tab) => (
            // Only the panel of the chosen tab is drawn.
            <TabsTrigger
              key={tab.value}
              value={tab.value}
              {...(children && tab.value === value ? {} : { 'aria-controls': undefined })}
            >
              {tab.label}
              {tab.count !== undefined && (
                <span className="rounded-full bg-hover px-1.5 text-muted text-xs tabular-nums">
                  {formatInteger(tab.count)}
                </span>
              )}
            </TabsTrigger>
          ))}
        </TabsList>
        {end}
      </div>
      {children && <TabsContent value={value}>{children}</TabsContent>}
    </Tabs>
  );
}
