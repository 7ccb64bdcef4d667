import bottom from '@phosphor-icons/core/regular/arrow-line-down.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import eye from '@phosphor-icons/core/regular/eye.svg' with { loader: 'text' };
import filter from '@phosphor-icons/core/regular/funnel.svg' with { loader: 'text' };
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import remark from '@phosphor-icons/core/regular/chat-text.svg' with { loader: 'text' };
import remarked from '@phosphor-icons/core/fill/chat-text-fill.svg' with { loader: 'text' };
import audit from '@phosphor-icons/core/regular/clipboard-text.svg' with { loader: 'text' };
import table from '@phosphor-icons/core/regular/file-csv.svg' with { loader: 'text' };
import top from '@phosphor-icons/core/regular/arrow-line-up.svg' with { loader: 'text' };
import trash from '@phosphor-icons/core/regular/trash.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ audit, bottom, edit, eye, filter, options, remark, remarked, table, top, trash });
