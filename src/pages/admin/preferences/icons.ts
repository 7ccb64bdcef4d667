import bays from '@phosphor-icons/core/regular/garage.svg' with { loader: 'text' };
import car from '@phosphor-icons/core/regular/car.svg' with { loader: 'text' };
import clock from '@phosphor-icons/core/regular/clock.svg' with { loader: 'text' };
import currency from '@phosphor-icons/core/regular/currency-dollar.svg' with { loader: 'text' };
import expenses from '@phosphor-icons/core/regular/receipt.svg' with { loader: 'text' };
import factory from '@phosphor-icons/core/regular/factory.svg' with { loader: 'text' };
import hourglass from '@phosphor-icons/core/regular/hourglass-medium.svg' with { loader: 'text' };
import mandatory from '@phosphor-icons/core/regular/asterisk.svg' with { loader: 'text' };
import notifications from '@phosphor-icons/core/regular/bell.svg' with { loader: 'text' };
import percent from '@phosphor-icons/core/regular/percent.svg' with { loader: 'text' };
import reasons from '@phosphor-icons/core/regular/prohibit.svg' with { loader: 'text' };
import reminders from '@phosphor-icons/core/regular/alarm.svg' with { loader: 'text' };
import steps from '@phosphor-icons/core/regular/steps.svg' with { loader: 'text' };
import wallet from '@phosphor-icons/core/regular/wallet.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({
  bays,
  car,
  clock,
  currency,
  expenses,
  factory,
  hourglass,
  mandatory,
  notifications,
  percent,
  reasons,
  reminders,
  steps,
  wallet,
});
