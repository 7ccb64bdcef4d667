import addTechnician from '@phosphor-icons/core/regular/user-plus.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import after from '@phosphor-icons/core/regular/caret-right.svg' with { loader: 'text' };
import before from '@phosphor-icons/core/regular/caret-left.svg' with { loader: 'text' };
import finished from '@phosphor-icons/core/regular/check.svg' with { loader: 'text' };
import inWork from '@phosphor-icons/core/regular/hourglass-medium.svg' with { loader: 'text' };
import comment from '@phosphor-icons/core/regular/chat-centered-text.svg' with { loader: 'text' };
import commentThere from '@phosphor-icons/core/fill/chat-centered-text-fill.svg' with { loader: 'text' };
import { useCssIcons } from '#core/screen/icons';

useCssIcons({
  'add-technician': addTechnician,
  after,
  before,
  edit,
  finished,
  'in-work': inWork,
  comment,
  'comment-there': commentThere,
});
