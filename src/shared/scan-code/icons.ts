/*
 * Hands three SVG texts to `useIcons` when the scan dialog imports this module, which exports
 * nothing itself.
 */
import cameraFlip from '@phosphor-icons/core/regular/camera-rotate.svg' with { loader: 'text' };
import noCamera from '@phosphor-icons/core/regular/camera-slash.svg' with { loader: 'text' };
import torch from '@phosphor-icons/core/regular/flashlight.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ cameraFlip, noCamera, torch });
