/*
 * Binds the three stamp duty operations to their handlers; the handlers answer calls once
 * registerDamgaHandlers has been given the router.
 */
import {
  istisnaDamgaDegerlendir,
  istisnaDamgaKaydet,
  istisnaDamgaKayitlari,
} from '#shared/contracts/tesvik/istisna/damga.ts';
import type { Router } from '../../../router/router.ts';
import { evaluateItem, listItems, saveItem } from './items.ts';

export function registerDamgaHandlers(router: Router): void {
  router.handle(istisnaDamgaDegerlendir, evaluateItem);
  router.handle(istisnaDamgaKaydet, saveItem);
  router.handle(istisnaDamgaKayitlari, listItems);
}
