/*
 * Builds the class string for a button from its variant and size, and renders it either as a
 * native button or onto the caller's own child element. The class builder is exported by itself,
 * so other elements can take the same look without the component.
 */
import { cva, type VariantProps } from 'class-variance-authority';
import { Slot } from 'radix-ui';
import type { ComponentProps } from 'react';
import { classes } from '../classes.ts';

/**
 * The compound entry adds its classes after those of the size: a link of size sm gets h-8 px-3 and
 * then h-auto px-0, so that it sits in running text. The two icon sizes aren't listed there and
 * keep their square.
 */
export const buttonVariants = cva(
  'inline-flex shrink-0 cursor-default items-center justify-center gap-2 rounded-md border border-transparent font-medium text-base whitespace-nowrap select-none transition-colors disabled:pointer-events-none disabled:opacity-50 aria-disabled:opacity-50 [&_svg]:shrink-0 [&_svg:not([class*=size-])]:size-4',
  {
    variants: {
      variant: {
        default:
          'bg-accent text-on-accent hover:bg-[color-mix(in_srgb,var(--zv-accent)_88%,var(--zv-ink))] active:bg-[color-mix(in_srgb,var(--zv-accent)_78%,var(--zv-ink))]',
        outline:
          'border-field-border/60 bg-surface text-ink hover:bg-hover data-[state=open]:bg-hover aria-pressed:bg-accent-soft aria-pressed:text-accent',
        ghost: 'text-ink hover:bg-hover data-[state=open]:bg-hover aria-pressed:bg-accent-soft',
        destructive:
          'bg-danger text-on-danger hover:bg-[color-mix(in_srgb,var(--zv-danger)_88%,var(--zv-ink))]',
        link: 'text-accent underline-offset-4 hover:underline',
      },
      size: {
        default: 'h-9 px-4',
        sm: 'h-8 px-3 text-sm',
        lg: 'h-10 px-5',
        'icon-sm': 'size-8',
        'icon-xs': 'size-6 rounded-sm [&_svg:not([class*=size-])]:size-3.5',
      },
    },
    compoundVariants: [{ variant: 'link', size: ['default', 'sm', 'lg'], className: 'h-auto px-0' }],
    defaultVariants: { variant: 'default', size: 'default' },
  },
);

type ButtonProps = ComponentProps<'button'> & VariantProps<typeof buttonVariants> & { asChild?: boolean };

export function Button({
  asChild = false,
  variant = 'default',
  size = 'default',
  className,
  ...props
}: ButtonProps) {
  // The class name is taken out of the props beforehand, so it is joined to the variant's classes
  // instead of replacing them.
  const shared = {
    'data-slot': 'button',
    'data-variant': variant,
    'data-size': size,
    className: classes(buttonVariants({ variant, size }), className),
  };
  // The type stands before the props: a button inside a form doesn't submit it unless the caller
  // passes type="submit".
  return asChild ? <Slot.Root {...shared} {...props} /> : <button type="button" {...shared} {...props} />;
}
