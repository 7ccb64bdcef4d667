import whatsapp from '@phosphor-icons/core/regular/whatsapp-logo.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ whatsapp });
