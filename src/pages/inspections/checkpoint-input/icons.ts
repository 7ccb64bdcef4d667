import bad from '@phosphor-icons/core/bold/x-bold.svg' with { loader: 'text' };
import doubtful from '@phosphor-icons/core/bold/exclamation-mark-bold.svg' with { loader: 'text' };
import good from '@phosphor-icons/core/bold/check-bold.svg' with { loader: 'text' };
import { useCssIcons } from '#core/screen/icons';

useCssIcons({ green: good, red: bad, yellow: doubtful });
