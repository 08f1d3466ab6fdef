/*
 * Gives the SGK screens one way to write an employee and one button bound to the edit permission.
 */
import type { ComponentProps } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { SgkEmployee } from '#shared/contracts/bordro/sgk-kayitlar.ts';

/**
 * An empty name leaves the bare code, without the dot.
 */
export const employeeLabel = ({ code, displayName }: Pick<SgkEmployee, 'code' | 'displayName'>): string =>
  displayName ? `${code} · ${displayName}` : code;

export const EditButton = (button: Omit<ComponentProps<typeof ActionButton>, 'permission' | 'module'>) => (
  <ActionButton permission="edit" module="uyum" {...button} />
);
