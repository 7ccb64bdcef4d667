// loaded by each program of a test run whose clock is moved
import { moveClock, SHIFT_HOURS } from './clock.mjs';

moveClock(SHIFT_HOURS);
