@echo off
rem Starts the version that the file "current" names. After an update "previous" names the one before, until the new
rem one has started. "trying" still names the new one when it did not get that far: then the previous one runs again.
setlocal
set /p version=<"%~dp0current"
if not exist "%~dp0previous" goto start
set tried=
set HARBENLOW_FAILED_VERSION=
if exist "%~dp0trying" set /p tried=<"%~dp0trying"
if not "%tried%"=="%version%" (
  >"%~dp0trying" echo %version%
  goto start
)
set HARBENLOW_FAILED_VERSION=%version%
set /p version=<"%~dp0previous"
:start
set "folder=%~dp0versions\%version%"
rem Each drive that does not answer holds some of the threads that read files.
set UV_THREADPOOL_SIZE=32
if not exist "%folder%\start-hidden.cjs" goto older
start "Harbenlow" /min "%folder%\node.exe" "%folder%\start-hidden.cjs" %*
exit /b
:older
start "Harbenlow" /min "%folder%\node.exe" --max-old-space-size=4096 "%folder%\dist\main\entry.js" %*
