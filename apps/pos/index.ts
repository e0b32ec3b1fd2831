import './platform/boot';
