import download from '@phosphor-icons/core/regular/download-simple.svg' with { loader: 'text' };
import folder from '@phosphor-icons/core/regular/folder-open.svg' with { loader: 'text' };
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import upload from '@phosphor-icons/core/regular/upload-simple.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ download, folder, options, upload });
