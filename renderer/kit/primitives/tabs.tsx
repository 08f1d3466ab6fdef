/*
 * Styles Radix tabs in two looks and two orientations. The choices travel down through the DOM
 * instead of props: Tabs and TabsList put data attributes on named groups, and the parts below
 * select their classes by them. A trigger therefore needs no variant of its own, but has to stand
 * inside a TabsList to get its look.
 */
import { cva, type VariantProps } from 'class-variance-authority';
import { Tabs as TabsPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { classes } from '../classes.ts';

export function Tabs({
  className,
  orientation = 'horizontal',
  ...props
}: ComponentProps<typeof TabsPrimitive.Root>) {
  // The orientation also decides which arrow keys move between the triggers. Horizontal tabs stack
  // the list above the content; vertical ones keep the flex row, with the list beside it.
  return (
    <TabsPrimitive.Root
      data-slot="tabs"
      data-orientation={orientation}
      orientation={orientation}
      className={classes('group/tabs flex gap-4 low:gap-3 data-[orientation=horizontal]:flex-col', className)}
      {...props}
    />
  );
}

const tabsListVariants = cva(
  'group/list flex max-w-full shrink-0 gap-1 overflow-x-auto group-data-[orientation=vertical]/tabs:flex-col',
  {
    variants: {
      variant: {
        default: 'w-fit rounded-md bg-border/50 p-1',
        line: 'border-b group-data-[orientation=vertical]/tabs:border-r group-data-[orientation=vertical]/tabs:border-b-0',
      },
    },
    defaultVariants: { variant: 'default' },
  },
);

type ListProps = ComponentProps<typeof TabsPrimitive.List> & VariantProps<typeof tabsListVariants>;

/**
 * The variant is used twice: for the list's own classes and as data-variant, which the triggers
 * read. Without the attribute the triggers would lose their active look.
 */
export function TabsList({ className, variant = 'default', ...props }: ListProps) {
  return (
    <TabsPrimitive.List
      data-slot="tabs-list"
      data-variant={variant}
      className={classes(tabsListVariants({ variant }), className)}
      {...props}
    />
  );
}

export function TabsTrigger({ className, ...props }: ComponentProps<typeof TabsPrimitive.Trigger>) {
  return (
    <TabsPrimitive.Trigger
      data-slot="tabs-trigger"
      className={classes(
        'inline-flex h-8 shrink-0 cursor-default items-center gap-2 whitespace-nowrap px-3 font-medium text-muted transition-colors hover:text-ink focus-visible:-outline-offset-2 disabled:opacity-50 data-[state=active]:text-ink [&_svg]:size-4',
        'group-data-[variant=default]/list:rounded-sm group-data-[variant=default]/list:data-[state=active]:bg-surface group-data-[variant=default]/list:data-[state=active]:shadow-raised',
        'group-data-[variant=line]/list:border-transparent group-data-[variant=line]/list:border-b-2 group-data-[variant=line]/list:data-[state=active]:border-accent',
        className,
      )}
      {...props}
    />
  );
}

/**
 * A flex item doesn't shrink below its content by default; min-w-0 lets a wide table scroll inside
 * instead of stretching the page. Radix doesn't render the children of an inactive tab unless
 * forceMount is set, so state held in them is lost on a switch.
 */
export function TabsContent({ className, ...props }: ComponentProps<typeof TabsPrimitive.Content>) {
  return (
    <TabsPrimitive.Content
      data-slot="tabs-content"
      className={classes('min-w-0 flex-1', className)}
      {...props}
    />
  );
}
