import check from '@phosphor-icons/core/regular/check.svg' with { loader: 'text' };
import chevronDown from '@phosphor-icons/core/regular/caret-down.svg' with { loader: 'text' };
import chevronUp from '@phosphor-icons/core/regular/caret-up.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import filter from '@phosphor-icons/core/regular/funnel.svg' with { loader: 'text' };
import giveBack from '@phosphor-icons/core/regular/arrow-u-up-left.svg' with { loader: 'text' };
import mail from '@phosphor-icons/core/regular/envelope-simple.svg' with { loader: 'text' };
import money from '@phosphor-icons/core/regular/money.svg' with { loader: 'text' };
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import pdf from '@phosphor-icons/core/regular/file-pdf.svg' with { loader: 'text' };
import phone from '@phosphor-icons/core/regular/phone.svg' with { loader: 'text' };
import receipt from '@phosphor-icons/core/regular/receipt.svg' with { loader: 'text' };
import truck from '@phosphor-icons/core/regular/truck.svg' with { loader: 'text' };
import { useIcons, useCssIcons } from '#core/screen/icons';

useIcons({ edit, filter, giveBack, mail, money, options, pdf, phone, receipt, truck });
useCssIcons({ check, chevronDown, chevronUp, edit });
