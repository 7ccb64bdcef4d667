/*
 * Hands two SVG texts to `useIcons` as a side effect of being imported.
 */
import calendar from '@phosphor-icons/core/regular/calendar-check.svg' with { loader: 'text' };
import chevronBack from '@phosphor-icons/core/regular/caret-left.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ calendar, chevronBack });
