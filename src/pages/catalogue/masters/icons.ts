import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import eye from '@phosphor-icons/core/regular/eye.svg' with { loader: 'text' };
import list from '@phosphor-icons/core/regular/list.svg' with { loader: 'text' };
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import steps from '@phosphor-icons/core/regular/steps.svg' with { loader: 'text' };
import upload from '@phosphor-icons/core/regular/upload-simple.svg' with { loader: 'text' };
import { useIcons, useCssIcons } from '#core/screen/icons';

useIcons({ list, options, steps, upload });
useCssIcons({ edit, eye });
