/*
 * Registers the icon that the no-internet page shows, under the name `sad`.
 */
import sad from '@phosphor-icons/core/regular/smiley-sad.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ sad });
